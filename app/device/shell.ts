/** The app runs in the phone's shell, which lays its bridge into the page before anything else. */
export const isInShell = 'Capacitor' in globalThis
