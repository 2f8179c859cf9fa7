/** What a check has against an entry, in the one language of the application. */
export { default as zhCN } from 'zod/v4/locales/zh-CN.js'
