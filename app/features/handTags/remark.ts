/**
 * Emoji and symbols, which include CJK punctuation and Latin-1 characters, and characters that a combining mark turns
 * into a keycap.
 */
const NOT_KEPT = /[\u{1f000}-\u{1fbff}\u2100-\u32ff\u0080-\u00ff]|[\u0030-\u007f][\u20d0-\u20ff]/gu

/** The part of a typed remark that is stored when a tag is issued. */
export const plainRemark = (typed: string) => typed.replace(NOT_KEPT, '')
