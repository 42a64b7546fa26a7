/*
 * Maps the owners' requests to their handlers: income and targets, the administration of a
 * company's members, and the application to join a company. The groups differ in who may call
 * them, in the report codes they ask for and in whether a store must be named. Most handlers only
 * pass the context on to the neighbouring modules. An application comes in through the group for
 * anyone and then waits until an administrator decides on it through the update endpoint.
 */
import { isMobileNumber, pick, reportCodes, same, type StoreSettings } from '@contract'
import { NO_RECORD, testPush } from '../account/testPush'
import { textOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, requireReportCode, type OwnerContext } from '../../endpoints'
import { administeredBy, applyFor, membersOf, personFor, removeMember } from '../../rules/membership'
import { find, type Company } from '../../world'
import { dayOfStores, monthOfStores } from './income'
import { companiesOf, decide, scopeFor, waitingFor } from './members'
import { setTargets } from './targets'

/**
 * Searches the caller's own administered memberships first and only then the companies. An id that
 * doesn't exist is therefore refused just like that of a company somebody else administers.
 */
function companyAdministeredBy({ world, owner }: OwnerContext, id: unknown): Company {
  const own = administeredBy(owner).find(({ companyId }) => same(companyId, id)) ?? refuse('没有权限')
  return find(world.companies, own.companyId, '企业')
}

/**
 * All groups are spread into one object, so an endpoint's name may stand in one group only: a
 * later entry would silently replace an earlier one.
 */
export const ownerEndpoints = {
  ...endpoints('owner', {
    'POST /api/reportForm/homeTotalIncome': (_, context) => monthOfStores(context),
    'POST /api/reportForm/homeTotalIncomeForToday': ({ time }, context) => dayOfStores(context, time),
    'POST /api/homeAppletStoreManage/setTargetMoneyBatch': (sent, context) => setTargets(context, sent),

    'POST /api/homeAppletUser/updateDefaultStore'({ defaultStore }, context) {
      // The empty list asks for no particular report code, only for a store that the account may
      // use. What is saved is the id of the store found, on the caller's own account; a phone
      // number sent along has no effect.
      context.owner.defaultStore = requireReportCode(context, textOf(defaultStore), []).id
    },
    'POST /api/homeAppletUser/addPushNum': () => null,

    'GET /api/homeAppletUser/getAuditCount': (_, context) => waitingFor(context),
    'GET /api/homeAppletUser/getDetailList': (_, context) => companiesOf(context),
    'GET /api/homeAppletUser/getStoresList'({ companyId }, context) {
      // The right is checked before the stores are listed. Closed stores are left out, so they
      // can't be ticked for a member.
      const company = companyAdministeredBy(context, companyId)
      return context.world.stores
        .filter((store) => store.companyId === company.id && store.isOpen)
        .map(pick('id', 'name'))
    },
    'GET /api/homeAppletUser/getInfo': ({ id }, context) => scopeFor(context, id),
    'POST /api/homeAppletUser/update': (sent, context) => decide(context, sent),
    'GET /api/homeAppletUser/delete': ({ id }, { world, owner }) =>
      removeMember(world, personFor(world, owner, id)),
    // The demo has no official account, so the test message comes as a push.
    'GET /api/homeAppletUser/testHomePushMsg': (_, context) =>
      testPush(context, '绑定成功，您可以接收申请消息'),
  }),

  ...endpoints(
    'owner',
    {
      'POST /api/homeApplet/room/getByStore': (_, { store }) => store.settings as StoreSettings,
      'GET /api/homeApplet/room/getMerchantConfigInfo': (_, { world, store }) => ({
        jumpUrlSet: find(world.companies, store.companyId, '企业').jumpUrlSet,
      }),
    },
    { mustNameStore: true },
  ),

  ...endpoints(
    'owner',
    // The demo's rooms have no devices that could show the message.
    { 'POST /api/homeAppletUser/sendRemind': () => null },
    { codes: [reportCodes.roomTest], mustNameStore: true },
  ),

  ...endpoints('anyone', {
    'POST /api/homeAppletUserLogin/wxCreate'(sent, backend) {
      // Company, name and phone number are checked in this order before anything is stored, so a
      // refused application leaves no trace and tells nobody.
      const { world } = backend
      const code = textOf(sent.companyCode)
      const company = world.companies.find((one) => one.code === code) ?? refuse('企业不存在，请重新获取邀请')
      // Trimming comes first, so a name of blanks counts as missing.
      const name = textOf(sent.name).trim() || refuse('请输入姓名')
      const phone = textOf(sent.phone)
      if (!isMobileNumber(phone)) refuse('请输入11位手机号')
      // Must stay before the pushes: it refuses a phone number that is already a member or has
      // already applied, and then the administrators aren't told a second time.
      applyFor(world, { companyId: company.id, name, phone })
      for (const { account, membership } of membersOf(world, company.id))
        if (membership.isAdmin)
          backend.push(account.phone, '加入企业申请', `${name}申请加入${company.name}`, {
            dataCode: NO_RECORD,
          })
    },
  }),
}
