import { showAlert } from '../../platform/alert'

/** `slips` names the two. The next delivery may well be of the same goods. */
export async function confirmSameGoods(slips: string): Promise<boolean> {
  const answer = await showAlert({
    title: '同一张单拍了两次吗',
    message: `${slips}的商品、件数和价格都一样`,
    buttons: [{ text: '是，不加了', style: 'cancel' }, { text: '不是，照样进货' }],
  })
  return answer?.text === '不是，照样进货'
}
