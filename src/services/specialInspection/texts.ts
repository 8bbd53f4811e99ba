const CHECK_TYPES: Readonly<Partial<Record<number, string>>> = { 1: '集团检查', 2: '区域检查', 3: '项目检查' }

/** At which level of the company an inspection is made. */
export const checkTypeText = (type: unknown, unknown = '未知') => CHECK_TYPES[Number(type)] ?? unknown

/** "张三,李四 2人" */
export const copiedText = (names?: string | null) => `${names ?? ''} ${names ? names.split(',').length : 0}人`
