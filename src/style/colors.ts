/**
 * Colours for states, charts and native drawings, which a stylesheet can't set. Those for stylesheets are in
 * tokens.css.
 */

export const BLUE = '#0096F9'
export const GREEN = '#00AF66'
export const AMBER = '#FFA800'
export const RED = '#FD0C21'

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
/** The colour of normal text. */
export const TEXT_COLOR = '#303030'
/** The colour of titles in the native title bar. */
export const TITLE_COLOR = '#333333'
export const BLACK = '#000000'

/** The colour of a text that covers a whole page. */
export const WATERMARK_COLOR = 'rgba(204,204,204,.3)'

/** Colours for the series of charts. */
export const SERIES_COLORS = {
  CORNFLOWER: '#708EEB',
  MINT: '#5FC999',
  SALMON: '#F68E67',
  YELLOW: '#FFC050',
  SKY: '#46B2FC',
} as const

/** Colours for the slices of a ring chart, in their order. */
export const SLICE_COLORS: readonly string[] = [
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
