/** Pictures and symbols, with CJK punctuation and Latin-1 among them, and the keys that a following mark makes into one. */
const NOT_KEPT = /[\u{1f000}-\u{1fbff}\u2100-\u32ff\u0080-\u00ff]|[\u0030-\u007f][\u20d0-\u20ff]/gu

/** What is kept of the remark that is typed when a tag is issued. */
export const plainRemark = (typed: string) => typed.replace(NOT_KEPT, '')
