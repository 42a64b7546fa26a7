/** True in the phone app, whose shell puts its bridge into the page before any other script. */
export const isInShell = 'Capacitor' in globalThis
