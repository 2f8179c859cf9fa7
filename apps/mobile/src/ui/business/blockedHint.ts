/** What a reader says of a grey button that still answers a press. */
export const BLOCKED_HINT = '当前不可新建，点击查看原因'
