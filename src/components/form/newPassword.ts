import { Utils } from '@/utils'
import type { FormCheck } from '@/utils/mistakes'

const strengthOf = Utils.Regex.checkCodeLevel

type Read<Values> = (values: Readonly<Values>) => string

/** Checks that the new password is strong enough in each of the given fields. */
export const newPasswordChecks = <Values>(...fields: Read<Values>[]): FormCheck<Values>[] => [
  [(values) => fields.every((read) => strengthOf(read(values)) > 0), '密码为空或少于6位'],
  [
    (values) => fields.every((read) => strengthOf(read(values)) > 1),
    '密码强度较弱，必须由数字、字符、字母中的两种组成',
  ],
]
