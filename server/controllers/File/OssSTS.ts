import { action, publicAction, throwRefusal } from '../../action'
import { storageBucket, issueStorageCredentials, storageAddress } from '../../objectStorage/credentials'
import { defineTable } from '../../store/table'

/** The address of the object storage. Phones request it before a user signs in. */
export const GetSimpleOssInfo = publicAction(({ headers }) => ({ OssUrl: storageAddress(headers) }))

export const GetSimpleSts = action(({ store, headers }) => {
  const { end, ...credentials } = issueStorageCredentials(store)
  return {
    OssUrl: storageAddress(headers),
    ...credentials,
    Expiration: new Date(end).toISOString(),
    OssStaticRegion: 'sample',
    Bucket: storageBucket,
  }
})

interface StoredFile {
  FileID: string
  FileName: string
  FileType: string
  FileActAdd: string
}

const storedFiles = defineTable<StoredFile & { AccountID: string }>('storedFile', 'FileID', { person: 'AccountID' })

/** Registers files that a phone has uploaded to the object storage. Refuses the request if one is missing there. */
export const OssFileUploadData = action<StoredFile[]>(async ({ content, store, files, asker }) => {
  if (!Array.isArray(content)) throwRefusal('缺少文件')
  for (const { FileActAdd } of content) if (!(await files.get(FileActAdd))) throwRefusal('文件没有上传成功')
  const AccountID = asker.account.ID
  store.change(() => {
    for (const { FileID, FileName, FileType, FileActAdd } of content) {
      store.table(storedFiles).put({ FileID, FileName, FileType, FileActAdd, AccountID })
    }
  })
  return true
})
