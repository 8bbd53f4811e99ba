import { expect, it } from 'vitest'
import type { MeasureResult } from '@/services/specialInspection'
import '../../../../tests/support/memoryPhone'
import { measurementSavedText } from './measurement'

it.each([
  [{ InspectionBatchMeasureDetailModel: { IsRecord: true } as MeasureResult }, '保存成功'],
  [{ InspectionBatchMeasureDetailModel: null }, '保存成功，请到pc添加记录明细'],
  [null, '保存成功，请到pc添加记录明细'],
])('the message after the response %j says that the measurement was saved', (answer, text) => {
  expect(measurementSavedText('保存成功', answer)).toBe(text)
})
