/*
 * Ties messages to two approval pages; the second also serves two modules and document 9.
 */
import type { Area } from '@/services/areas'

export default {
  pages: [
    { route: 'businessApproval', messages: [15, 18] },
    {
      route: 'communicate/fileApproval',
      key: 'id',
      onSite: true,
      messages: [38, 42, 43, 44, 57],
      modules: [4, 13],
      document: 9,
    },
  ],
} satisfies Area
