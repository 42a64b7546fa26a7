import {
  OWNER,
  same,
  STAFF,
  type HomeAppletUser,
  type Id,
  type LoginResult,
  type PushData,
  type StaffAccount,
  type StoreInfo,
  type UserInfo,
} from '@contract'
import { defineStore } from 'pinia'
import { computed } from 'vue'
import { stored } from '@/common/storage'
import { emit, relaunch, topPage } from '@/frame'
import { getCurrentPageUrlWithArgs } from '@/frame/address'
import { useLive } from './live'

/** What every request says about this phone. */
export interface ClientInfo {
  appVersion: string
  deviceId: string
  deviceModel: string
  deviceName: string
  deviceType: string
  deviceVersion: string
}

/** Who is signed in, in which role and for which store. All of it survives a restart. */
export const useSession = defineStore('session', () => {
  const token = stored('token', '')
  const adminType = stored<number | undefined>('adminType', undefined)
  const idSwitch = stored<unknown>('idSwitch', undefined)
  const userInfo = stored<Partial<UserInfo>>('userInfo', {})
  const storeInfo = stored<Partial<StoreInfo>>('storeInfo', {})
  const staffAppletUser = stored<StaffAccount | undefined>('staffAppletUser', undefined)
  const homeAppletUser = stored<HomeAppletUser | undefined>('homeAppletUser', undefined)
  const defaultStore = stored<Id | undefined>('defaultStore', undefined)
  const clientInfo = stored<ClientInfo | ''>('clientInfo', '')
  /** Whether the user may change the discount plan at checkout, as the permission menu says. */
  const canChangeDiscount = stored('canChangeDiscount', false)
  /** 1 once the user has opened the operation "充值": the member pages then offer it too. */
  const rechargeCard = stored('rechargeCard', 0)
  /** The phone number of the last login. */
  const signedInPhone = stored('signedInPhone', '')
  /**
   * An amount that the user has added to this month's commissions themselves. It stays until somebody else signs in.
   */
  const otherCommission = stored('otherCommission', 0)
  /** The last push message, until a page has shown it as a card. `tapped` if the user has asked for it. */
  const lastMessage = stored<(PushData & { tapped?: true }) | undefined>('setMsgData', undefined)

  /** The time of day at which the store's business day begins. */
  const setTime = computed(() => storeInfo.value.setTime || '00:00')
  const isStaff = computed(() => same(adminType.value, STAFF))
  const isOwner = computed(() => same(adminType.value, OWNER))
  /** The fields that staff and owners both have: phone number and push setting. */
  const account = computed(() => (isOwner.value ? homeAppletUser.value : userInfo.value.staffPO))

  /** Stores a login: after signing in, or after switching the role or the store. */
  function applyLogin(login: LoginResult) {
    adminType.value = login.adminType
    idSwitch.value = login.idSwitch
    if (isOwner.value) {
      homeAppletUser.value = login.homeAppletUser
      defaultStore.value = login.defaultStore
    } else if (login.storeInfo) {
      storeInfo.value = login.setTime ? { ...login.storeInfo, setTime: login.setTime } : login.storeInfo
      staffAppletUser.value = login.staffAppletUser
      // If the login comes without the staff member's record, the workbench reads it later.
      const { staffId } = login.staffAppletUser ?? {}
      userInfo.value = staffId === undefined ? {} : (login.staffAppletUser as Partial<UserInfo>)
    }
    canChangeDiscount.value = false
    token.value = login.token
  }

  /** After a login by phone number. */
  function signIn(login: LoginResult, phone: string) {
    if (phone !== signedInPhone.value) otherCommission.value = undefined
    signedInPhone.value = phone
    applyLogin(login)
  }

  /** Stores the staff member's record as the backend has just sent it. */
  function applyUser(user: UserInfo) {
    storeInfo.value = user.storeInfo
    userInfo.value = user
    idSwitch.value = user.idSwitch
  }

  /** Stores the owner's record as the backend has just sent it. */
  function applyOwner(owner: HomeAppletUser) {
    homeAppletUser.value = owner
    defaultStore.value = owner.defaultStore
    idSwitch.value = owner.idSwitch
  }

  /** Stores the push setting after the backend has accepted it. */
  function applyMsgSwitch(msgSwitch: number) {
    const { staffPO } = userInfo.value
    if (isOwner.value) homeAppletUser.value &&= { ...homeAppletUser.value, msgSwitch }
    else if (staffPO) userInfo.value = { ...userInfo.value, staffPO: { ...staffPO, msgSwitch } }
  }

  /** Ends the login on this phone and closes every page but the login page. */
  async function logout() {
    console.info('退出登录')
    const redirect_url = getCurrentPageUrlWithArgs()
    userInfo.value = undefined
    token.value = undefined
    canChangeDiscount.value = undefined
    rechargeCard.value = undefined
    lastMessage.value = undefined
    useLive().unreadPush = false
    if (topPage()?.route !== 'pages/login/login') await relaunch('pages/login/login', { redirect_url })
  }

  /**
   * Stores the login of another store; fields that the reply lacks keep their values. The tab pages reload, and the
   * push client id is sent to the backend again.
   */
  function applyStoreSwitch(login: LoginResult) {
    applyLogin({
      ...login,
      adminType: login.adminType ?? adminType.value,
      idSwitch: login.idSwitch ?? idSwitch.value,
      staffAppletUser: login.staffAppletUser ?? staffAppletUser.value,
    })
    rechargeCard.value = undefined
    emit('FreshHome')
    emit('FreshMsg')
    emit('uploadCid')
    emit('updateStudio')
  }

  return {
    token,
    adminType,
    idSwitch,
    userInfo,
    storeInfo,
    setTime,
    staffAppletUser,
    homeAppletUser,
    defaultStore,
    clientInfo,
    canChangeDiscount,
    rechargeCard,
    otherCommission,
    lastMessage,
    isStaff,
    isOwner,
    account,
    signIn,
    applyLogin,
    applyUser,
    applyOwner,
    applyMsgSwitch,
    applyStoreSwitch,
    logout,
  }
})
