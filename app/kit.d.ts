import type * as Kit from 'vant'

/** The controls of the kit, as templates name them. */
type Controls = { [Name in keyof typeof Kit as `Van${Name}`]: (typeof Kit)[Name] }

declare module 'vue' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type -- it adds to what Vue declares
  export interface GlobalComponents extends Controls {}
}
