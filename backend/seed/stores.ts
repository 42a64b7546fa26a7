/*
 * Creates two companies with their stores. `storeAt` completes the given premises with defaults,
 * and the store model decides many of the switches in `settings`, so each of the first company's
 * stores behaves differently. Other seeds depend on the ids 11, 12 and 13 and on the order in
 * `world.stores`, which decides for instance who gets warehouses.
 */
import {
  bellsTypes,
  incomeTypes,
  roomNaming,
  storeModels,
  storeModes,
  timeBases,
  type StoreSettings,
} from '@contract'
import type { Store, World } from '../world'

/**
 * Derives the switches from the model alone, so two stores of one model start out equal.
 * `incomeItem` and `rechargeItem` are booleans, unlike the numeric switches around them, and
 * `isWipe` takes the model number itself: 0, 1 or 2 in the first company.
 */
const settings = (storeModel: number): StoreSettings => ({
  storeModel,
  showRoomType: storeModel === storeModels.rooms ? roomNaming.byName : roomNaming.byCode,
  isPunch: 1,
  isSignin: 1,
  isPunchByPhone: 1,
  isConsumeSms: storeModel === storeModels.roomCards ? 1 : 0,
  isTuanRepair: 1,
  isWipe: storeModel,
  isUseDiscount: storeModel === storeModels.rooms ? 1 : 0,
  isUseDifferentCardTicket: storeModel === storeModels.handTags ? 1 : 0,
  isMiniReal: storeModel === storeModels.roomCards ? 1 : 0,
  isCallShow: 1,
  isCallTwinkle: 1,
  callTwinkleSelect: 0,
  staffShowNameOrCode: 0,
  staffClockIsChangeItem: 1,
  isAutoCardNo: storeModel === storeModels.rooms ? 0 : 1,
  incomeItem: storeModel !== storeModels.roomCards,
  rechargeItem: storeModel !== storeModels.rooms,
  validityDay: 30,
  statisticsType: storeModel === storeModels.rooms ? timeBases.entry : timeBases.checkout,
  isCashFlow: 1,
  clockSetting: {
    isMustSales: storeModel === storeModels.rooms ? 1 : 0,
    isCardSms: storeModel === storeModels.roomCards ? 1 : 0,
    isRecharge: storeModel === storeModels.roomCards ? 0 : 1,
    isScanPayment: storeModel === storeModels.handTags ? 0 : 1,
    autoRule: storeModel === storeModels.rooms ? 1 : 0,
    phoneEncryption: '5',
    isShowPeopleNum: '1',
    isShowMoney: '1',
  },
})

type Premises = Pick<Store, 'id' | 'name' | 'address' | 'tel' | 'setTime' | 'storeModel'>

/**
 * Without a third argument the target is 0, as for store 13 and the new store. Only the stores 11
 * and 12 are marked as synced.
 */
const storeAt = (companyId: number, premises: Premises, targetMoney = 0): Store => ({
  ...premises,
  companyId,
  mainPicture: null,
  isOpen: true,
  isSync: premises.id === 11 || premises.id === 12,
  mode: storeModes.working,
  bellsType: premises.storeModel === storeModels.rooms ? bellsTypes.rotations : bellsTypes.place,
  booking:
    premises.storeModel === storeModels.rooms
      ? { beforeMinutes: 0, keepMinutes: 15 }
      : { beforeMinutes: 30, keepMinutes: 20 },
  ministerName: premises.storeModel === storeModels.rooms ? '客户经理' : undefined,
  settings: settings(premises.storeModel),
  targetMoney,
  // The same for all stores of a company: their targets are saved together, with one kind of income.
  incomeType: companyId === 1 ? incomeTypes.billsReceived : incomeTypes.cashFlow,
})

/**
 * Both companies refer to this one object. To give one of them other values, pass it a copy
 * instead of changing a field here.
 */
const settlement = {
  isGivePrincipalGold: 1,
  topUpProportion: 90,
  consumptionRatio: 80,
  crossTransferRatio: 100,
  crossDeductRatio: 100,
}

/** One company with a hand-tag store, a room store and a room-card store. */
export function seedStores(world: World) {
  world.companies.push({
    id: 1,
    name: '云溪足道',
    code: 'YXZD01',
    roomFlow: 1,
    handFlow: 1,
    settlement,
    jumpUrlSet: '7',
  })
  const riverside = {
    id: 11,
    name: '云溪足道·滨江店',
    address: '滨江大道 18 号',
    tel: '0571-88000011',
    setTime: '06:00',
    storeModel: 0,
  }
  // `setTime` has seconds here and none in the other stores, so code that reads it must accept
  // both forms.
  const lakeside = {
    id: 12,
    name: '云溪足道·湖畔店',
    address: '湖畔路 6 号',
    tel: '0571-88000012',
    setTime: '08:00:00',
    storeModel: 1,
  }
  const westside = {
    id: 13,
    name: '云溪足道·城西店',
    address: '文一西路 200 号',
    tel: '0571-88000013',
    setTime: '00:00',
    storeModel: 2,
  }
  // Keep this order: `seedStock` gives the first store two warehouses and its stock takings, and
  // `seedTravellers` picks services and hours by position.
  world.stores.push(storeAt(1, riverside, 900_000), storeAt(1, lakeside, 850_000), storeAt(1, westside))
}

/** A store that has just been founded: it has neither staff nor rooms, and nothing has happened in it. */
export function seedNewStore(world: World) {
  // Has to come after `seedStores`, because `seedStock` treats whatever stands first in
  // `world.stores` as the main example. Company 2 counts its income by cash flow.
  world.companies.push({
    id: 2,
    name: '赵记汤泉',
    code: 'ZJTQ02',
    roomFlow: 1,
    handFlow: 1,
    settlement,
    jumpUrlSet: '',
  })
  const premises = {
    id: 21,
    name: '赵记汤泉·新城店',
    address: '新城路 1 号',
    tel: '0571-88000021',
    setTime: '07:00',
    storeModel: 1,
  }
  world.stores.push(storeAt(2, premises))
}
