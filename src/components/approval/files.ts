import type { AttachmentGroup } from '@/components/AttachmentList/groups'
import type { FileItem } from '@/services/attachments'
import type { ParameterSettingExt } from '@/services/dictionaries'
import { sortedByCreateTime } from '@/utils'
import { NO_ID } from '@/utils/noId'

const asGroup = ({ ParameterExtValue, ...category }: ParameterSettingExt): AttachmentGroup => ({
  ...category,
  ParameterExtValue: ParameterExtValue ?? '',
  list: [],
})

/** Groups the files by category id, the oldest file first. Files of unknown categories are left out. */
export const groupFilesByCategoryId = (
  categories: readonly ParameterSettingExt[],
  files: readonly FileItem[],
): AttachmentGroup[] =>
  categories.map((category) => ({
    ...asGroup(category),
    list: sortedByCreateTime(files.filter(({ FileItemID }) => FileItemID === category.ParameterExtID)),
  }))

const OTHERS = '其他附件'

/**
 * Groups the files by category name: files copied from another kind of document have other category ids. Files of
 * unknown categories go into the group "其他附件", which is added at the end if there is none.
 */
export function groupFilesByCategoryName(
  categories: readonly ParameterSettingExt[],
  files: readonly FileItem[],
): AttachmentGroup[] {
  const groups = categories.map(asGroup)
  const groupNamed = (name?: string | null) => groups.find(({ ParameterExtName }) => ParameterExtName === name)
  for (const file of files) {
    let group = groupNamed(file.FileItemName) ?? groupNamed(OTHERS)
    if (!group) {
      group = { ParameterExtID: NO_ID, ParameterExtName: OTHERS, ParameterExtValue: '', list: [] }
      groups.push(group)
    }
    group.list!.push(file)
  }
  return groups
}
