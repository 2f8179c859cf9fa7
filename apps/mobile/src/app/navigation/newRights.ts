import { getSessionUser, useAuthStore } from '../../services/session/authState'
import { showToast } from '../../services/toastStore'
import { mainStackKey } from './entryRoute'

/** Open screens go with the old rights. Without a word, a clerk would take the sale on them for lost. */
export function tellOfNewRights(): () => void {
  let known = getSessionUser()
  return useAuthStore.subscribe(({ user }) => {
    const before = known
    known = user
    const isSamePlace = user && user.id === before?.id && user.shopId === before.shopId
    if (!isSamePlace || mainStackKey(user) === mainStackKey(before)) return
    const message = '你的权限有变动，页面已重新打开。没提交的商品都还在。'
    showToast(message)
  })
}
