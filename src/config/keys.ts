/** Keys of the persistent storage. */
export const STOREAGE_KEY = { USER_INFO: 'PLUS_0' } as const

/** Keys of the storage that all web views of one run share. */
export const SESSION_KEY = { WEBVIEW_DICTIONARY: 'SESSION_0', ALIOSS_RESPONSE: 'SESSION_1' } as const
