import { Utils } from '@/utils'
import type { Check } from './checks'

const strengthOf = Utils.Regex.checkCodeLevel

/** What a new password needs. */
export const passwordChecks = <Values>(read: (values: Readonly<Values>) => string): Check<Values>[] => [
  [(values) => strengthOf(read(values)) > 0, '密码为空或少于6位'],
  [(values) => strengthOf(read(values)) > 1, '密码强度较弱，必须由数字、字符、字母中的两种组成'],
]
