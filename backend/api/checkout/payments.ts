import { reportCodes } from '@contract'
import dayjs from 'dayjs'
import { textOf } from '../../core/params'
import { endpoints, storesOf } from '../../endpoints'
import { settling } from '../../rules/bills'
import { amountOf, beginScan, offeredMethods, paidScan } from '../../rules/payments'

const payKinds = () => offeredMethods().map(({ id, name }) => ({ id, name, payImage: null }))

export const paymentEndpoints = {
  ...endpoints('either', { 'GET /api/staffApplet/room/getListForPay': payKinds }),
  ...endpoints('owner', { 'GET /api/homeApplet/room/getListForPay': payKinds }),

  ...endpoints(
    'either',
    {
      'POST /api/billCheckout/checkoutPrePay'({ authNo, totalFee }, context) {
        const storeIds = storesOf(context).map(({ id }) => id)
        const { id, createdAt } = beginScan(context, storeIds, textOf(authNo), amountOf(totalFee))
        return { terminal_trace: String(id), terminal_time: dayjs(createdAt).format('YYYYMMDDHHmmss') }
      },
    },
    ...settling,
    { menu: '办卡' },
    { menu: '充值' },
    // Owners take money only for recharges.
    { codes: [reportCodes.memberSearch] },
  ),

  // Needs no right, because the phone would take any refusal to mean that the guest hasn't paid.
  ...endpoints('either', {
    'POST /api/billCheckout/getResult': ({ payTrace }, context) => void paidScan(context, payTrace),
  }),
}
