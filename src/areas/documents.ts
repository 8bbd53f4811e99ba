import type { Area } from '@/services/areas'

export default {
  pages: [
    { route: 'pdfVIew', key: 'url', scans: ['pdf'] },
    { route: 'pictureView', fixed: { session: 'ImgList' }, scans: ['jpg', 'png'] },
    { route: 'photos', key: 'id', fixed: { onlySelect: true }, scans: ['newPhotoTransmissionTask'] },
  ],
} satisfies Area
