import { isSamePointNumber } from '@/services/imageProgress'

/** Returns why a new point can't have this number; empty if it can. */
export function findReportPointNumberMistake(entry: string, points: readonly { Point: string }[]): string {
  if (!entry) return '请输入点位号'
  if (!/^[0-9]+$/.test(entry)) return '请输入正整数'
  return points.some(({ Point }) => isSamePointNumber(String(Point), entry)) ? '上报点已存在' : ''
}
