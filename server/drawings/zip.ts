/*
 * Builds a ZIP archive in memory: first each file with its own header, then the directory with one
 * entry per file, then the end record.
 */
import { crc32 } from 'node:zlib'

/** 1 January 2025, as ZIP archives write it. */
const DATE = ((2025 - 1980) << 9) | (1 << 5) | 1

/**
 * Both kinds of header contain the same run of fields, starting at byte 4 before a file and at
 * byte 6 in the directory. Fields not written stay zero, which also means "stored without
 * compression"; hence both sizes are equal.
 */
function header(signature: number, size: number, content: Buffer, name: Buffer, fieldsAt: number): Buffer {
  const bytes = Buffer.alloc(size)
  bytes.writeUInt32LE(signature, 0)
  bytes.writeUInt16LE(20, fieldsAt)
  bytes.writeUInt16LE(DATE, fieldsAt + 8)
  bytes.writeUInt32LE(crc32(content), fieldsAt + 10)
  bytes.writeUInt32LE(content.length, fieldsAt + 14)
  bytes.writeUInt32LE(content.length, fieldsAt + 18)
  bytes.writeUInt16LE(name.length, fieldsAt + 22)
  return bytes
}

/** Creates a ZIP archive without compression. `files` contains the texts by their paths. */
export function createZipArchive(files: Record<string, string>): Buffer {
  const parts: Buffer[] = []
  const entries: Buffer[] = []
  let place = 0
  for (const [path, text] of Object.entries(files)) {
    const [name, content] = [Buffer.from(path), Buffer.from(text)]
    const entry = header(0x02014b50, 46, content, name, 6)
    // Where the file's own header starts, so it is written before `place` moves on. A first file
    // with a name of 5 bytes and 10 bytes of content puts the second at 45.
    entry.writeUInt32LE(place, 42)
    entries.push(entry, name)
    const part = Buffer.concat([header(0x04034b50, 30, content, name, 4), name, content])
    parts.push(part)
    place += part.length
  }
  const directory = Buffer.concat(entries)
  const end = Buffer.alloc(22)
  end.writeUInt32LE(0x06054b50, 0)
  end.writeUInt16LE(parts.length, 8)
  end.writeUInt16LE(parts.length, 10)
  end.writeUInt32LE(directory.length, 12)
  end.writeUInt32LE(place, 16)
  return Buffer.concat([...parts, directory, end])
}
