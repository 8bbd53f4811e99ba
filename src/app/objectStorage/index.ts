import { fillSourceHost, getPublicThumbnail } from './addresses'
import { OSSMergePictures, OSSUpload, OSSUploadFile } from './uploads'

/** Addresses and uploads of the files that records name. */
export const ApplicationEx = { fillSourceHost, getPublicThumbnail, OSSUpload, OSSUploadFile, OSSMergePictures }

export { pictureWithThumbnail, PublicThumbEnum, thumbnailAddressOf } from './addresses'
export { requestStorageAddressOnceOnline, getAliOSSAuthorization, requestOssGrant } from './authorization'
export { UploadFailure } from './failure'
