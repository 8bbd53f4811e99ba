/** Converts a number in px to a CSS length; returns a text unchanged. */
export const toCssLength = (size: number | string) => (typeof size === 'number' ? `${size}px` : size)
