/** The colours of states, charts and native drawings, which a stylesheet doesn't reach; tokens.css has all others. */

export const BLUE = '#0096F9'
export const GREEN = '#00AF66'
export const AMBER = '#FFA800'
export const RED = '#FD0C21'

/* The second set, of approvals and of problems that somebody follows up. */
export const TEAL = '#59BBA4'
export const ORANGE = '#ff9900'
export const VERMILION = '#ed3f14'
export const BRICK = '#E93F34'
export const AZURE = '#2C8FEA'

export const PURE_RED = '#FF0000'
export const WHITE = '#FFFFFF'
export const PALE_GREY = '#cccccc'
export const GREY = '#BFBFBF'
export const DARK_GREY = '#999999'
/** As written text. */
export const INK = '#303030'
/** As the phone itself writes titles. */
export const TITLE = '#333333'
export const BLACK = '#000000'

/** Of a text that lies over a whole page. */
export const WATERMARK = 'rgba(204,204,204,.3)'

/** The series of charts. */
export const SERIES = {
  CORNFLOWER: '#708EEB',
  MINT: '#5FC999',
  SALMON: '#F68E67',
  YELLOW: '#FFC050',
  SKY: '#46B2FC',
} as const

/** Of the slices of a ring, in their order; the last one is that of all others together. */
export const SLICES: readonly string[] = [
  '#ffc53d',
  '#73d13d',
  '#597ef7',
  '#ff7a45',
  '#ffec3d',
  '#36cfc9',
  '#9254de',
  '#ffa940',
  '#bae637',
  '#40a9ff',
  '#f759ab',
  '#80848f',
]
