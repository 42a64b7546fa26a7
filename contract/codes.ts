/** Result codes that the app acts on. */
export const errCodes = {
  success: 0,
  failure: 1,
  /** The login has ended: signed out elsewhere, expired, or its store is gone. */
  loginEnded: [5000, 500228, 5018],
  wrongSmsCode: 610107,
  /** The member can't be enrolled or looked up. */
  memberRefused: 610101,
  notRegistered: 1600001,
  /** The room's bill isn't paid yet. */
  unpaidBill: 500011,
  /** There is no hand tag to settle. */
  noHandTags: 520000,
  /** No clock can be added, whichever item or number is chosen. */
  addClockRefused: 500302,
  operationRefused: 200435,
  /** The barcode belongs to other goods. */
  barcodeTaken: 510042,
  /** The store doesn't tell its staff the commissions of the running month. */
  monthWithheld: 1900000,
} as const

/** Codes that the request client returns to its caller. Any other code rejects the request. */
export const knownCodes: readonly number[] = [
  1, 2, 3, 5, 110, 200130, 200435, 500011, 500290, 500302, 510012, 510042, 520000, 520005, 520007, 520017,
  520028, 520031, 520061, 530256, 530258, 540004, 540007, 540009, 540013, 540015, 540016, 570501, 570525,
  570553, 580003, 600001, 610101, 610107, 999999, 1000000, 1600001, 1600002, 1600004, 1600005, 1900000,
]

/** The two roles of a login. */
export const STAFF = 3
export const OWNER = 4
export type AdminType = typeof STAFF | typeof OWNER

/** Where a field holds neither, its own comment says how it counts. */
export const sexes = { female: 0, male: 1 } as const

/** How a store receives its guests. */
export const storeModels = { handTags: 0, rooms: 1, roomCards: 2 } as const
