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
 * unknown categories go into the last group.
 */
export function groupFilesByCategoryName(
  categories: readonly ParameterSettingExt[],
  files: readonly FileItem[],
): AttachmentGroup[] {
  const groups = categories.map(asGroup)
  for (const file of files) {
    const named = groups.find(({ ParameterExtName }) => ParameterExtName === file.FileItemName)
    if (!named && !groups.some(({ ParameterExtName }) => ParameterExtName === OTHERS)) {
      groups.push({ ParameterExtID: NO_ID, ParameterExtName: OTHERS, ParameterExtValue: '', list: [] })
    }
    ;(named ?? groups.at(-1)!).list!.push(file)
  }
  return groups
}
