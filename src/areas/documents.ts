/*
 * Maps scans to viewer pages; the one for pictures has no key, just a fixed `session`.
 */
import type { Area } from '@/services/areas'

export default {
  pages: [
    { route: 'pdfVIew', key: 'url', scans: ['pdf'] },
    { route: 'pictureView', fixedQuery: { session: 'ImgList' }, scans: ['jpg', 'png'] },
    { route: 'photos', key: 'id', fixedQuery: { onlySelect: true }, scans: ['newPhotoTransmissionTask'] },
  ],
} satisfies Area
