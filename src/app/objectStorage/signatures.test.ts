/*
 * Checks the signing functions against fixed signatures, then the upload policy by decoding it and
 * signing it again with the same secret.
 */
import { describe, expect, it } from 'vitest'
import type { OssCredentials } from './grant'
import { signedUploadPolicy, signText, storageTextToSign } from './signatures'

describe('signatures', () => {
  it('sign a text as RFC 2104 says', async () => {
    expect(await signText('The quick brown fox jumps over the lazy dog', 'key')).toBe('3nybhbi3iqa8ino29wqQcBydtNk=')
  })

  it('cover the headers that the storage checks', async () => {
    // The names count in lower case and the own headers in sorted order: `x-oss-magic` precedes
    // `x-oss-meta-author`, though given after it. `Host` doesn't enter the text.
    const text = storageTextToSign({
      method: 'PUT',
      resource: '/oss-example/nelson',
      headers: {
        'X-OSS-Meta-Author': 'foo@bar.com',
        'X-OSS-Magic': 'abracadabra',
        Host: 'files.test',
        'Content-Type': 'text/html',
        'Content-Md5': 'ODBGOERFMDMzQTczRUY3NUE3NzA5QzdFNUYzMDQxNEM=',
        Date: 'Thu, 17 Nov 2005 18:49:58 GMT',
      },
    })
    expect(await signText(text, 'OtxrzxIsfpFjA7SwPzILwy8Bw21TLhquhboDYROV')).toBe('26NBxoKdsyly4EDv6inkoDft/yA=')
  })
})

// A time with "Z" is taken as UTC, one without a zone as local time, so the second expectation is
// computed to hold in any time zone.
it.each([
  ['2024-01-05T08:00:00Z', '2024-01-05T08:00:00.000Z'],
  ['2024-01-05 08:00:00', new Date(2024, 0, 5, 8).toISOString()],
])('an upload policy expires with its credentials: %s', async (Expiration, expiration) => {
  const { policy, signature } = await signedUploadPolicy({ Expiration, AccessKeySecret: 'secret' } as OssCredentials)
  expect(atob(policy)).toBe(`{"expiration":"${expiration}","conditions":[["content-length-range",0,1048576000]]}`)
  expect(signature).toBe(await signText(policy, 'secret'))
})
