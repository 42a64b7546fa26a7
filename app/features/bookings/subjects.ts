import { clockKinds, clockTypes, same, sexes, type Reservation, type WaitEntry } from '@contract'

/* Short texts that tell one booking or waiting guest from the others, for questions over their list. */

export const guestText = ({ people, phone, staffs }: Reservation) =>
  people || phone || `技师${staffs.map(({ staffCode }) => staffCode).join()}的客人`
export const bookingText = (booking: Reservation) =>
  `${guestText(booking)}，${booking.comingTime.slice(5, 16)}抵达`

const preferences: Record<string, string> = { [sexes.female]: '女', [sexes.male]: '男' }
/** For whom a guest waits. */
export const wishText = ({ clockType, sex, staffCode }: WaitEntry) =>
  same(clockType, clockTypes.rotation)
    ? `轮钟/${preferences[sex] ?? '不限'}`
    : `${clockKinds[clockType]?.name ?? '点钟'}${staffCode ?? ''}`

export const waitText = (wait: WaitEntry) => `房间【${wait.roomCode}】，${wishText(wait)}`
