/** What a handler throws to refuse a request: the reply carries code and message. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly errCode = 1,
  ) {
    super(message)
  }
}

export function refuse(message: string, errCode?: number): never {
  throw new Refusal(message, errCode)
}
