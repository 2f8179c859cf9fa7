import { showAlert } from '../../platform/alert'

/** The message says of which two. The next delivery may well be of the same goods. */
export async function confirmSameGoods(message: string): Promise<boolean> {
  const answer = await showAlert({
    title: '同一张单拍了两次吗',
    message,
    buttons: [{ text: '是，不加了', style: 'cancel' }, { text: '不是，照样进货' }],
  })
  return answer?.text === '不是，照样进货'
}
