/*
 * Signs people in by phone number and answers for their accounts. One number may belong to several
 * staff records and to an owner: `accountsOf` gathers them, and `signIn` starts a login for one
 * and remembers it in `lastRole`, which decides who comes first next time. Changing store or role
 * ends the current login and starts another, so the phone has to go on with the new token. The
 * endpoints are grouped by who may call them, and that decides what their context holds.
 */
import {
  errCodes,
  isMobileNumber,
  msgSwitches,
  OWNER,
  pick,
  same,
  STAFF,
  type AdminType,
  type HomeAppletUser,
  type LoginResult,
  type StoreInfo,
  type StoreSettings,
  type UserInfo,
} from '@contract'
import type { Backend } from '../../backend'
import { textOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, type EitherContext } from '../../endpoints'
import { defaultStoreOf, membershipIn } from '../../rules/owners'
import { find, type Owner, type Staff, type Store } from '../../world'
import { menuFor } from '../../world/menu'
import { testPush } from './testPush'

const storeInfoOf = ({ id, name, setTime, companyId, storeModel, settings }: Store): StoreInfo => ({
  id,
  name,
  setTime,
  companyId,
  storeModel,
  timeType: settings.statisticsType!,
})

/** The staff records with this phone number, in open stores only. */
const staffWith = ({ world }: Backend, phone: string) =>
  world.staff.filter((staff) => staff.phone === phone && world.storeOf(staff.storeId).isOpen)

/**
 * Staff records in closed stores don’t count, so the switch between roles is offered only if
 * `switchId` can find the other account.
 */
const isBoth = (backend: Backend, phone: string) =>
  staffWith(backend, phone).length > 0 && backend.world.owners.some((owner) => owner.phone === phone)

function userInfoOf(backend: Backend, staff: Staff): UserInfo {
  const { cardNo, name, sex, deptName, staffType, portrait = '', entryTime, phone, msgSwitch } = staff
  return {
    staffId: staff.id,
    storeId: staff.storeId,
    idSwitch: isBoth(backend, phone),
    storeInfo: storeInfoOf(backend.world.storeOf(staff.storeId)),
    staffPO: {
      cardNo,
      name,
      sex: String(sex),
      deptName,
      staffType: String(staffType),
      headPortrait: portrait,
      entryTime,
      phone,
      msgSwitch,
    },
  }
}

/** An owner's account as it is in one of its stores. In another company it may have other report codes. */
function ownerAccountOf(
  backend: Backend,
  owner: Owner,
  store = defaultStoreOf(backend.world, owner),
): HomeAppletUser {
  const { world } = backend
  const membership = store ? membershipIn(owner, store.companyId) : undefined
  // Without a membership in the company of the store, or without any store, the first membership
  // still gives a company name, but the report codes stay empty. Codes 2 and 7 are sent as '2,7'.
  const { companyId } = membership ?? owner.memberships[0]!
  return {
    id: owner.id,
    name: owner.name,
    phone: owner.phone,
    companyName: find(world.companies, companyId, '企业').name,
    defaultStore: defaultStoreOf(world, owner)?.id,
    idSwitch: isBoth(backend, owner.phone),
    msgSwitch: owner.msgSwitch,
    reportFormType: membership?.codes.join() ?? '',
    openId: '',
  }
}

/**
 * `adminType` has to match the kind of person, as the casts below rely on it. An earlier login is
 * not ended here; callers that replace one do that themselves.
 */
function signIn(backend: Backend, person: Staff | Owner, adminType: AdminType): LoginResult {
  const { token } = backend.logins.start(adminType, person.id)
  backend.lastRole.set(person.phone, { adminType, id: person.id })
  const common = { adminType, token, idSwitch: isBoth(backend, person.phone) }
  if (adminType === OWNER) {
    const homeAppletUser = ownerAccountOf(backend, person as Owner)
    return { ...common, homeAppletUser, defaultStore: homeAppletUser.defaultStore }
  }
  const { id, storeId, salary } = person as Staff
  const storeInfo = storeInfoOf(backend.world.storeOf(storeId))
  return { ...common, storeInfo, staffAppletUser: { id, staffPO: { salary } } }
}

/** All accounts with this phone number, the one used last first. */
function accountsOf(backend: Backend, phone: string) {
  const { world, lastRole } = backend
  const accounts = [
    ...staffWith(backend, phone).map((person) => ({ person, adminType: STAFF })),
    ...world.owners.filter((owner) => owner.phone === phone).map((person) => ({ person, adminType: OWNER })),
  ] as { person: Staff | Owner; adminType: AdminType }[]
  const last = lastRole.get(phone)
  // Compares the role as well as the id, because a staff member and an owner could have the same
  // number. Gives -1 if nobody signed in with this phone yet, or if that account is gone.
  const used = accounts.findIndex(
    ({ person, adminType }) => adminType === last?.adminType && person.id === last.id,
  )
  // Moves the account used last to the front and leaves the others in order: from A, B, C with C
  // used last comes C, A, B. At 0 or -1 there is nothing to move.
  return used > 0 ? [accounts[used]!, ...accounts.slice(0, used), ...accounts.slice(used + 1)] : accounts
}

/** Signs a person in without a code, in the role they used last. */
export function signInAs(backend: Backend, phone: string): LoginResult {
  const [account] = accountsOf(backend, phone)
  // `accountsOf` leaves out closed stores, so a staff record found here means that the person is
  // known but their store is closed. This has to come before the general refusal, which would tell
  // them to register.
  if (!account && backend.world.staff.some((staff) => staff.phone === phone)) refuse('门店已关闭，不能登录')
  if (!account) refuse('手机号不存在，请先注册', errCodes.notRegistered)
  return signIn(backend, account.person, account.adminType)
}

/**
 * A missing, null or empty `staffType` asks for all staff of the store. The filter has to treat
 * the empty text separately, as a form may send the field without a value.
 */
const staffList = ({ staffType }: { staffType?: unknown }, { world, store }: EitherContext) =>
  world.staff
    .filter(
      (one) =>
        one.storeId === store.id && (staffType == null || staffType === '' || same(one.staffType, staffType)),
    )
    .map(({ id, name, cardNo, sex, staffType: kind, workStatus }) => ({
      id,
      name,
      cardNo,
      sex: String(sex),
      staffType: String(kind),
      status: workStatus,
      storeId: store.id,
    }))

export const accountEndpoints = {
  ...endpoints('anyone', {
    'POST /api/sendMessage/checkCode'(params, { logins }) {
      const phone = textOf(params.phone)
      if (!isMobileNumber(phone)) refuse('，手机号有误')
      if (!logins.sendCode(phone)) refuse('，请一分钟后再试')
      return null
    },
    'POST /api/staffAppletUserLogin/unionLogin'({ phone, code }, backend) {
      // The code has to be checked first, since `signInAs` asks for none.
      if (!backend.logins.takeCode(textOf(phone), textOf(code))) refuse('验证码错误', errCodes.wrongSmsCode)
      return signInAs(backend, textOf(phone))
    },
  }),

  ...endpoints('staff', {
    'POST /api/staffAppletUser/get': (_, context) => userInfoOf(context, context.staff),
    'GET /api/staffAppletUser/getSystemConfigValue': ({ paramName }, { store }) =>
      paramName === 'ministerName' ? (store.ministerName ?? '') : refuse('没有该配置项'),
    'POST /api/staffAppletCommon/getAppletUserStoreList': (_, context) =>
      staffWith(context, context.staff.phone)
        .map((one) => context.world.storeOf(one.storeId))
        .map(pick('id', 'name', 'address', 'tel', 'mainPicture')),
    'POST /api/staffAppletCommon/switchStore'({ storeId }, context) {
      const { staff, logins, token } = context
      // Staff have one record per store, so changing store means signing in as another record with
      // the same phone number. A refusal comes before the login ends, so the person stays signed
      // in where they were.
      const there =
        staffWith(context, staff.phone).find((one) => same(one.storeId, storeId)) ?? refuse('您不在该门店')
      logins.end(token)
      const login = signIn(context, there, STAFF)
      const { staffPO, ...user } = userInfoOf(context, there)
      const { id, staffPO: paid } = login.staffAppletUser!
      // `signIn` gives only the salary in `staffPO` and `userInfoOf` gives the rest. Spreading one
      // whole object over the other would lose one of the two parts, hence the merge by hand.
      const staffAppletUser = { ...user, id, staffPO: { ...staffPO, ...paid } }
      return { ...login, staffAppletUser, setTime: login.storeInfo!.setTime }
    },
    'POST /api/appletMenu/getMenuList': (_, { staff, store }) => menuFor(staff, store),
  }),

  ...endpoints('owner', {
    'POST /api/homeAppletUser/get': (_, context) =>
      ownerAccountOf(context, context.owner, context.openStores.length ? context.store : undefined),
    'POST /api/homeApplet/room/getStaffList': staffList,
  }),

  ...endpoints('either', {
    // The owners' recharge form needs these two.
    'POST /api/staffAppletCommon/getList': staffList,
    'GET /api/staffApplet/room/getByStore': (_, { store }) => store.settings as StoreSettings,

    'GET /api/staffAppletUser/setUniCid'(params, { staff, owner, clientIds }) {
      const uniCid = textOf(params.uniCid) || refuse('缺少推送标识')
      // A phone gets the pushes of one person only, so take it away from others.
      for (const [id, known] of clientIds) if (known === uniCid) clientIds.delete(id)
      // One entry per person: a new phone replaces the old one. Staff and owners share this map,
      // with their ids as text.
      clientIds.set(String((staff ?? owner)!.id), uniCid)
      return null
    },
    'GET /api/staffAppletUser/setMsgSwitch'({ msgSwitch }, { staff, owner }) {
      const person = (staff ?? owner)!
      // Stores the contract’s own value instead of the one sent, so that strict comparisons such
      // as the one in `testPush` hold. With `??`, a value of 0 counts as found; `||` would refuse
      // it.
      person.msgSwitch = Object.values(msgSwitches).find((one) => same(one, msgSwitch)) ?? refuse('参数有误')
    },
    'GET /api/staffAppletUser/testPushMsg': (_, context) => testPush(context, '这是一条测试消息'),
    'GET /api/staffAppletUser/switchId'(_, context) {
      const { staff, owner, logins, token } = context
      const { phone } = (staff ?? owner)!
      const wanted = staff ? OWNER : STAFF
      // Looks for the other role before ending the login, so that a refusal leaves the person
      // signed in. Of several staff records, the first one is taken.
      const other =
        accountsOf(context, phone).find((account) => account.adminType === wanted) ??
        refuse('您没有其他身份', errCodes.notRegistered)
      logins.end(token)
      return signIn(context, other.person, wanted)
    },
  }),
}
