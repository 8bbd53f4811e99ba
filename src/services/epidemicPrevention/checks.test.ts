import { expect, it } from 'vitest'
import { findMistakeMessage } from '@/utils/mistakes'
import { healthCheckRules, isFever, temperatureText } from './checks'
import type { HealthCheck } from './records'

it.each<[HealthCheck, string | undefined]>([
  [{ Temperature: null, IsDiscomfort: false, Remark: '复测' }, '请选择体温'],
  [{ Temperature: 36.555, IsDiscomfort: false }, '体温请输入数字或小数'],
  [{ Temperature: 36.55, IsDiscomfort: null }, '请选择是否出现乏力发烧症状'],
  [{ Temperature: null, IsDiscomfort: null, Remark: '' }, '请输入备注'],
  [{ Temperature: null, IsDiscomfort: null, Remark: '体温计损坏' }, undefined],
  [{ Temperature: 100, IsDiscomfort: true, Remark: '' }, undefined],
])('a health check with %j gives the message %s', (check, message) =>
  expect(findMistakeMessage(check, healthCheckRules)).toBe(message),
)

it.each<[HealthCheck['Temperature'], string, boolean]>([
  [1, '正常37.3℃以下', false],
  [100, '发烧37.3℃及以上', true],
  [37.5, '37.5', true],
  [36.8, '36.8', false],
  [null, '', false],
  [0, '', false],
])('the temperature %s is shown as "%s"', (temperature, text, fever) => {
  expect(temperatureText(temperature)).toBe(text)
  expect(isFever(temperature)).toBe(fever)
})
