import type { FormCheck } from '@/utils/mistakes'
import type { HealthCheck } from './records'

const NORMAL = 1
const FEVER = 100
const FEVER_FROM = 37.3

export const temperatureCategories = [
  { text: '正常37.3℃以下', value: NORMAL },
  { text: '发烧37.3℃及以上', value: FEVER },
]

export const isFever = (temperature: HealthCheck['Temperature']) => Number(temperature) >= FEVER_FROM

/** Returns the name of a category or the measured degrees; "" without a temperature. */
export const temperatureText = (temperature: HealthCheck['Temperature'] | undefined): string =>
  temperatureCategories.find(({ value }) => value === Number(temperature))?.text ?? String(temperature || '')

export const isValidTemperature = (value: HealthCheck['Temperature']) => /^\d+(\.\d{1,2})?$/.test(String(value))

const isAnswered = ({ IsDiscomfort }: HealthCheck) => typeof IsDiscomfort === 'boolean'
/** A health check may consist of a remark alone, without a temperature and symptoms. */
const isRemarkOnly = (check: HealthCheck) => !check.Temperature && !isAnswered(check)

/** The form's rules for a health check of a worker. */
export const healthCheckRules: FormCheck<HealthCheck>[] = [
  [(check) => isRemarkOnly(check) || check.Temperature, '请选择体温'],
  [(check) => isRemarkOnly(check) || isValidTemperature(check.Temperature), '体温请输入数字或小数'],
  [(check) => isRemarkOnly(check) || isAnswered(check), '请选择是否出现乏力发烧症状'],
  [({ Temperature, Remark }) => Temperature || Remark?.trim(), '请输入备注'],
]
