import { storeModes, timeBases, type StoreSettings } from '@contract'
import type { Store, World } from '../world'
import { people } from './people'

const settings = (storeModel: number): StoreSettings => ({
  storeModel,
  showRoomType: storeModel === 1 ? '1' : '2',
  isPunch: 1,
  isSignin: 1,
  isPunchByPhone: 1,
  isConsumeSms: storeModel === 2 ? 1 : 0,
  isTuanRepair: 1,
  isWipe: storeModel,
  isUseDiscount: storeModel === 1 ? 1 : 0,
  isUseDifferentCardTicket: storeModel === 0 ? 1 : 0,
  isMiniReal: storeModel === 2 ? 1 : 0,
  isCallShow: 1,
  isCallTwinkle: 1,
  callTwinkleSelect: 0,
  staffShowNameOrCode: 0,
  staffClockIsChangeItem: 1,
  isAutoCardNo: storeModel === 1 ? 0 : 1,
  incomeItem: storeModel !== 2,
  rechargeItem: storeModel !== 1,
  validityDay: 30,
  statisticsType: storeModel === 1 ? timeBases.entry : timeBases.checkout,
  isCashFlow: 1,
  clockSetting: {
    isMustSales: storeModel === 1 ? 1 : 0,
    isCardSms: storeModel === 2 ? 1 : 0,
    isRecharge: storeModel === 2 ? 0 : 1,
    isScanPayment: storeModel === 0 ? 0 : 1,
    autoRule: storeModel === 1 ? 1 : 0,
    phoneEncryption: '5',
    isShowPeopleNum: '1',
    isShowMoney: '1',
  },
})

/** One company with a hand-tag store, a room store and a room-card store, and their owners. */
export function seedStores(world: World) {
  const settlement = {
    isGivePrincipalGold: 1,
    topUpProportion: 90,
    consumptionRatio: 80,
    crossTransferRatio: 100,
    crossDeductRatio: 100,
  }
  world.companies.push({ id: 1, name: '云溪足道', roomFlow: 1, handFlow: 1, settlement })
  const stores: Pick<Store, 'id' | 'name' | 'address' | 'tel' | 'setTime' | 'storeModel'>[] = [
    {
      id: 11,
      name: '云溪足道·滨江店',
      address: '滨江大道 18 号',
      tel: '0571-88000011',
      setTime: '06:00',
      storeModel: 0,
    },
    {
      id: 12,
      name: '云溪足道·湖畔店',
      address: '湖畔路 6 号',
      tel: '0571-88000012',
      setTime: '08:00:00',
      storeModel: 1,
    },
    {
      id: 13,
      name: '云溪足道·城西店',
      address: '文一西路 200 号',
      tel: '0571-88000013',
      setTime: '00:00',
      storeModel: 2,
    },
  ]
  for (const store of stores) {
    world.stores.push({
      ...store,
      companyId: 1,
      mainPicture: null,
      isOpen: true,
      isSync: store.id !== 13,
      mode: storeModes.working,
      bellsType: store.storeModel === 1 ? 1 : 0,
      booking:
        store.storeModel === 1
          ? { beforeMinutes: 0, keepMinutes: 15 }
          : { beforeMinutes: 30, keepMinutes: 20 },
      ministerName: store.storeModel === 1 ? '客户经理' : undefined,
      settings: settings(store.storeModel),
    })
  }
  const owner = { companyId: 1, storeIds: [11, 12, 13], defaultStore: 11, msgSwitch: 0 }
  const reportFormType = Array.from({ length: 23 }, (_, i) => i + 2).join(',')
  world.owners.push(
    { id: 901, phone: people.owner.phone, name: people.owner.name, reportFormType, ...owner },
    { id: 902, phone: people.both.phone, name: people.both.name, reportFormType, ...owner },
  )
}
