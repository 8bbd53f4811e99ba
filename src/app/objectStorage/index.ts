import { fillSourceHost, getPublicThumbnail } from './addresses'
import { OSSMergePictures, OSSUpload, OSSUploadFile } from './uploads'

/** Where the files of records lie, and how they get there. */
export const ApplicationEx = { fillSourceHost, getPublicThumbnail, OSSUpload, OSSUploadFile, OSSMergePictures }

export { pictureAt, PublicThumbEnum, thumbnailOf } from './addresses'
export { connectObjectStorage, getAliOSSAuthorization, requestGrant } from './authorization'
export { UploadFailure } from './failure'
