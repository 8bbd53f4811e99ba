import { sampleId, NO_ID } from '../company/records'
import { sampleDocumentAddress } from '../drawings/documents'
import type { Store } from '../store/store'
import { timeWithDashes } from '../times'
import { libraryDocuments, libraryDocumentTypes } from '../work/documents'

type Tree = { [name: string]: Tree | string[] }

const GROUP = 1
const PROJECTS = 2

/** For each `WayType` the document types, which may contain further types, and the files in them. */
const published: Record<number, Tree> = {
  [GROUP]: {
    管理制度: {
      质量管理: { 验收制度: ['工程质量管理办法.pdf', '隐蔽工程验收流程.jpg'], 奖惩制度: ['质量奖惩细则.docx'] },
      安全管理: ['高处作业安全规定.pdf', '临时用电检查要点.jpg'],
    },
    标准做法: ['卫生间防水节点做法及样板验收标准（含降板、门槛石与管根加强处理）.pdf', '外窗安装样板.jpg'],
  },
  [PROJECTS]: {
    施工方案: ['塔吊安装专项方案.pdf', '深基坑支护方案.docx'],
    会议纪要: ['第十二次监理例会纪要.pdf'],
  },
}

export function fill(store: Store): void {
  let time = new Date(2025, 2, 3, 9).getTime()
  const now = () => timeWithDashes((time += 60 * 60 * 1000))

  function publish(WayType: number, tree: Tree | string[], DocTypeID: string): void {
    if (Array.isArray(tree)) {
      for (const file of tree) {
        const [DocName = '', type = ''] = file.split('.')
        store.table(libraryDocuments).put({
          DocID: sampleId(`document ${file}`),
          DocName,
          FileType: `.${type}`,
          DocUrl: sampleDocumentAddress(DocName, type),
          WayType,
          DocTypeID,
          CreateTime: now(),
        })
      }
      return
    }
    for (const [DocTypeName, below] of Object.entries(tree)) {
      const id = sampleId(`document type ${WayType} ${DocTypeID} ${DocTypeName}`)
      store.table(libraryDocumentTypes).put({
        DocTypeID: id,
        DocTypeName,
        ParentDocTypeID: DocTypeID,
        WayType,
        CreateTime: now(),
      })
      publish(WayType, below, id)
    }
  }

  for (const [way, tree] of Object.entries(published)) publish(Number(way), tree, NO_ID)
}
