import { addPhoto, addMissingPhotoLayers } from './album'
import { OpenAlbum, openCamera, recordVideo } from './camera'
import { bindImageSoure, findImageSource, saveImageSource } from './imageCache'
import { transformUriToPlusAbsolute, transformUriToPlusLocal } from './paths'
import { compressImage, transformBase64ToBitmap } from './pictures'
import { downloadImg } from './picturesAhead'
import { addEditWatermarHandle, getTextWatermark, mergePicture } from './watermark'

/** The part of `NativeUtil` that takes, keeps and shows pictures. */
export const photoFunctions = {
  openCamera,
  compressImage,
  transformBase64ToBitmap,
  addPhoto,
  completePhoto: addMissingPhotoLayers,
  OpenAlbum,
  recordVideo,
  addEditWatermarHandle,
  mergePicture,
  getTextWatermark,
  transformUriToPlusLocal,
  transformUriToPlusAbsolute,
  saveImageSource,
  findImageSource,
  bindImageSoure,
  downloadImg,
}
