import type { Area } from '.'

export const allAreas = Object.values(
  import.meta.glob<Area>(['../../areas/*.ts', '!**/*.test.ts'], { eager: true, import: 'default' }),
)
