const CHECK_TYPES: Readonly<Partial<Record<number, string>>> = { 1: '集团检查', 2: '区域检查', 3: '项目检查' }

/** Names who makes an inspection: the group, a region or a project. */
export const inspectionCheckTypeText = (type: unknown, unknown = '未知') => CHECK_TYPES[Number(type)] ?? unknown

/** The people who get a copy, and their number: "张三,李四 2人" */
export const copyRecipientsText = (names?: string | null) => `${names ?? ''} ${names ? names.split(',').length : 0}人`
