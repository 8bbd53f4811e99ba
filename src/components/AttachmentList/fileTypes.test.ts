/*
 * Runs `findAllowedFileType` over a table of files built in memory. An allowed extension decides
 * at once; otherwise the first bytes are compared with the signatures of the allowed types, and
 * null means that neither matched.
 */
import { expect, it } from 'vitest'
import { findAllowedFileType, DEFAULT_ATTACHMENT_TYPES } from './fileTypes'

/**
 * Numbers need the `Uint8Array`: `File` would turn a plain array into text such as '255,216'.
 */
const file = (name: string, bytes: number[] | string) =>
  new File([typeof bytes === 'string' ? bytes : new Uint8Array(bytes)], name)

const JPEG = [0xff, 0xd8, 0xff, 0xdb, 0, 0x43]
/**
 * Matches '000001BA'. The lookup ignores case, but the result is spelt as in the allowed list,
 * hence 'MPG'.
 */
const MPEG = [0, 0, 1, 0xba]

// Order in the allowed list matters: the office types share one signature, and 'ppt' is the first
// of them in the default list.
it.each<[string, File, readonly string[], string | null]>([
  [
    'an allowed extension, in capitals, whatever the content',
    file('图纸.PDF', 'text'),
    DEFAULT_ATTACHMENT_TYPES,
    'pdf',
  ],
  ['a picture without an extension', file('IMG_0001', JPEG), DEFAULT_ATTACHMENT_TYPES, 'jpg'],
  ['a document under another extension', file('方案.tmp', '%PDF-1.7'), DEFAULT_ATTACHMENT_TYPES, 'pdf'],
  ['a document of the newest PDF version', file('方案.tmp', '%PDF-2.0'), DEFAULT_ATTACHMENT_TYPES, 'pdf'],
  ['a signature that stands only inside the file', file('x.tmp', `ab%PDF-1.7`), DEFAULT_ATTACHMENT_TYPES, null],
  ['half a signature', file('x.tmp', '%PDF'), DEFAULT_ATTACHMENT_TYPES, null],
  [
    'an old office document, as the first type of that kind',
    file('x', [0xd0, 0xcf, 0x11, 0xe0]),
    DEFAULT_ATTACHMENT_TYPES,
    'ppt',
  ],
  ['a film, where films are not allowed', file('x.tmp', MPEG), DEFAULT_ATTACHMENT_TYPES, null],
  ['a film, where films are allowed', file('x.tmp', MPEG), ['MPG'], 'MPG'],
  ['an empty file', file('x.tmp', []), DEFAULT_ATTACHMENT_TYPES, null],
])('finds the allowed type of a file: %s', async (_, chosen, allowed, expected) => {
  expect(await findAllowedFileType(chosen, allowed)).toBe(expected)
})
