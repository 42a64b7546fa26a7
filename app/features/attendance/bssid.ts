/** An access point's address with two digits for each octet: some phones leave out the leading zeros. */
export const fullBssid = (bssid: string) => bssid.replace(/\b[\da-f]\b/gi, '0$&')
