import { post } from '@/app/request'

/** Tells the server that the user leaves; `PostContent` is the client id of the push service. */
export const LogOut = (fields: { PostContent: string | null }) => post<unknown>('LogOut', fields)
