/** A size as callers of a viewer give it: in px, or a text that CSS understands. */
export const cssLength = (size: number | string) => (typeof size === 'number' ? `${size}px` : size)
