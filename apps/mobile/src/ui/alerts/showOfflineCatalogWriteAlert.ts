import { showAlert } from '../../platform/alert'

/** Instead of a form that could not be saved now. */
export function showOfflineCatalogWriteAlert(): void {
  void showAlert({
    title: '当前离线',
    message: '新建商品、客户和供应商需要联网，请联网后再试。',
    buttons: [{ text: '知道了' }],
  })
}
