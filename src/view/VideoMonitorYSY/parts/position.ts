import { shell } from '@shell'
import type { PlanPlace } from '@/components/planMarks'
import type { CloudCameraRecord } from '@/services/cameras'

/** Where a camera stands on its drawing. */
export interface CameraPlace {
  drawing: string
  mark: PlanPlace
}

function readMark(text: string): PlanPlace | null {
  try {
    const { x, y } = JSON.parse(text) as { x?: unknown; y?: unknown }
    const [left, top] = [Number(x ?? NaN), Number(y ?? NaN)]
    return Number.isFinite(left + top) ? { left, top } : null
  } catch {
    return null
  }
}

/** Null, and the user is told, when nobody has marked it yet. */
export function placeOf({ PicUrl, DrawingAreaJson }: CloudCameraRecord): CameraPlace | null {
  const mark = PicUrl && DrawingAreaJson ? readMark(DrawingAreaJson) : null
  if (!mark) shell.toast('未获取到标记位置')
  return mark && { drawing: PicUrl!, mark }
}

export const cameraText = ({ PrimaryCompanyShortName, Construction }: CloudCameraRecord) =>
  [PrimaryCompanyShortName, Construction].filter(Boolean).join('-')
