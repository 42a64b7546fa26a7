/*
 * Maps the attendance requests to the code that answers them and checks what the phone sends
 * before anything is changed. Reading one's own plan and punches needs only a staff login, while
 * punching goes through operate with a right that depends on whether it is for oneself or for
 * others. The punch settings form a group of their own, bound as a whole to one right.
 */
import { isOn, punchProofs, punchTypes, type PunchSettings } from '@contract'
import dayjs from 'dayjs'
import { listOf, textOf, wholeOf, type Received } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints } from '../../endpoints'
import { operate } from '../changes'
import { punchNext, punchOut } from '../../rules/duty'
import { ofStore, type Right } from '../../world'
import { tiles } from '../../world/workbench'
import { batchProgress, startBatch } from './batch'
import { dayDetail, dayRecord, monthSchedules, shiftShape, shiftState } from './shapes'

const rights = {
  punch: { menu: '考勤打卡' },
  punchForOthers: tiles.代打卡,
  settings: tiles.打卡设置,
} satisfies Record<string, Right>

/** Returns a date or a month, if it is written exactly in this form. */
function dateIn(form: string, sent: unknown) {
  const text = textOf(sent)
  // Formatting the parsed date must give back the text that was sent. So '2026-02-30', which rolls
  // over to 2 March, is refused, and so is '2026-3-5', which lacks its zeros.
  return dayjs(text).format(form) === text ? text : refuse('日期有误')
}

function oneOf(codes: Record<string, number>, sent: unknown, reason: string) {
  // With ?? instead of ||, a valid code of 0 is returned and not refused.
  return Object.values(codes).find((code) => code === wholeOf(sent)) ?? refuse(reason)
}

/** Without a Wi-Fi address in the settings, nobody could ever prove to be in the store's Wi-Fi. */
function needProvable(settings: PunchSettings) {
  if (settings.isPunch === punchProofs.wifi && !settings.bssId) refuse('请选择打卡Wi-Fi')
  return settings
}

function punchSettingsOf(sent: Received<PunchSettings>): PunchSettings {
  const numberOf = (value: unknown) => {
    // Empty must become null here, as Number('') is 0 and would be stored as a real position.
    if (!textOf(value)) return null
    return Number.isFinite(Number(value)) ? Number(value) : refuse('打卡位置有误')
  }
  return {
    isPunch: oneOf(punchProofs, sent.isPunch, '请选择打卡方式'),
    wifiName: textOf(sent.wifiName),
    bssId: textOf(sent.bssId),
    mapAddress: textOf(sent.mapAddress),
    punchRange: numberOf(sent.punchRange),
    latitude: numberOf(sent.latitude),
    longitude: numberOf(sent.longitude),
  }
}

export const attendanceEndpoints = {
  // No right is needed: everybody may read their own plan and their own punches.
  ...endpoints('staff', {
    'POST /api/attendanceDetail/getShiftsAndRecordById': (_, context) => shiftState(context),
    'POST /api/attendanceDetail/getShiftsListForStore': (_, { world, store }) =>
      ofStore(world.shifts, store).map(shiftShape),
    'POST /api/attendanceDetail/getMyAttendanceDetail': ({ time }, context) =>
      dayDetail(context, dateIn('YYYY-MM-DD', time)),
    'POST /api/attendanceDetail/getByUser': ({ yearMonth }, context) =>
      monthSchedules(context, dateIn('YYYY-MM', yearMonth)),
    'POST /api/staffAttendanceRecord/getRecord': (_, context) => dayRecord(context),

    'POST /api/staffAttendanceRecord/createRecord'(params, context) {
      const type = oneOf(punchTypes, params.type, '打卡类型有误')
      // The mere presence of recordIds makes it a batch, so an empty list is refused there and
      // doesn't turn into a punch for oneself.
      if (params.recordIds !== undefined)
        return operate(rights.punchForOthers, context, (floor) =>
          startBatch(floor, listOf(params.recordIds), type),
        )
      operate(rights.punch, context, (floor) => {
        // Both settings must be on, but only for one's own punches: the batch above doesn't ask
        // for them.
        const { isSignin, isPunchByPhone } = floor.store.settings
        if (!isOn(isSignin) || !isOn(isPunchByPhone)) refuse('门店未开启手机打卡')
        // One's own punch in may also begin or end a break, depending on the moment; a batch uses
        // punchIn, which doesn't.
        if (type === punchTypes.in) punchNext(floor, floor.staff)
        else punchOut(floor, floor.staff)
      })
      return null
    },
    'GET /api/staffAttendanceRecord/getClockInResult': ({ key }, context) => batchProgress(context, key),
  }),

  ...endpoints(
    'staff',
    {
      'POST /api/staffAttendanceSettings/getPunchSettingsByStore': (_, { store }) =>
        punchSettingsOf(store.settings),
      'POST /api/staffAttendanceSettings/updatePunchSettings'(params, { store }) {
        // Only the seven fields picked by punchSettingsOf are overwritten, so a sent id or other
        // settings have no effect. The check runs first, and a refusal leaves the old settings in
        // place.
        Object.assign(store.settings, needProvable(punchSettingsOf(params)))
      },
    },
    rights.settings,
  ),
}
