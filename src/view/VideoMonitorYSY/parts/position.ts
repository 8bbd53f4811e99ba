import { shell } from '@shell'
import type { PlanPlace } from '@/components/planMarks'
import type { CloudCameraRecord } from '@/services/cameras'

/** The address of a drawing, and the camera's position on it. */
export interface CameraPlaceOnDrawing {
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

/** Returns where the camera stands. If its position isn't marked, shows a toast and returns null. */
export function cameraPlaceOf({ PicUrl, DrawingAreaJson }: CloudCameraRecord): CameraPlaceOnDrawing | null {
  const mark = PicUrl && DrawingAreaJson ? readMark(DrawingAreaJson) : null
  if (!mark) shell.toast('未获取到标记位置')
  return mark && { drawing: PicUrl!, mark }
}

export const cameraCaption = ({ PrimaryCompanyShortName, Construction }: CloudCameraRecord) =>
  [PrimaryCompanyShortName, Construction].filter(Boolean).join('-')
