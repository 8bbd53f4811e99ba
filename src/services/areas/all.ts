import type { Area } from '.'

export const allApplicationAreas = Object.values(
  import.meta.glob<Area>(['../../areas/*.ts', '!**/*.test.ts'], { eager: true, import: 'default' }),
)
