/** The tabs for open tasks, finished tasks and copies, each with its text for an empty list. */
export const TODO_TABS = [
  { title: '待办', empty: '现在没有待办，需要您处理的会出现在这里' },
  { title: '已办', empty: '您处理过的会出现在这里' },
  { title: '抄送', empty: '抄送给您的会出现在这里' },
]
