import type { CustomerWechatBinding } from '@corvane/shared/records'
import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { createLogger } from '../../log/logger'
import { useLatestTask } from '../../services/tasks/useLatestTask'
import { weChatMpCustomerApiClient } from './customerApi'

const logger = createLogger('useCustomerWechatBinding')

/** What ties the customer to the mini-program. Of several requests the newest decides what is shown. */
export function useCustomerWechatBinding(customerId: string) {
  const task = useLatestTask()
  const [data, setData] = useState<CustomerWechatBinding>()
  const [error, setError] = useState<string>()
  const [loading, setLoading] = useState(true)
  const [revoking, setRevoking] = useState(false)
  const [reopening, setReopening] = useState(false)

  const reload = useCallback(async (): Promise<void> => {
    const load = task.begin()
    setLoading(true)
    setError(undefined)
    try {
      const binding = await weChatMpCustomerApiClient.getBindQr(customerId)
      if (task.isCurrent(load)) setData(binding)
    } catch (cause) {
      logger.warn('Failed to load customer WeChat binding', { customerId, error: cause })
      if (task.isCurrent(load)) {
        setError('暂时无法加载微信关注状态')
        setData(undefined)
      }
    }
    if (task.isCurrent(load)) setLoading(false)
  }, [task, customerId])
  useFocusEffect(useCallback(() => void reload(), [reload]))

  /** Passes its failure on, when it has told the screen. */
  const change = async (
    request: (customerId: string) => Promise<CustomerWechatBinding>,
    setBusy: (isBusy: boolean) => void,
    failure: { readonly logged: string; readonly shown: string },
  ): Promise<void> => {
    const run = task.begin()
    setBusy(true)
    setLoading(false)
    setError(undefined)
    try {
      const binding = await request(customerId)
      if (task.isCurrent(run)) setData(binding)
    } catch (cause) {
      logger.warn(failure.logged, { customerId, error: cause })
      if (task.isCurrent(run)) setError(failure.shown)
      throw cause
    } finally {
      setBusy(false)
    }
  }

  return {
    data,
    loading,
    error,
    revoking,
    reopening,
    reload,
    revokeBinding: () =>
      change(weChatMpCustomerApiClient.revokeBinding, setRevoking, {
        logged: 'Failed to revoke customer WeChat binding',
        shown: '暂时无法取消微信授权',
      }),
    reopenBinding: () =>
      change(weChatMpCustomerApiClient.reopenBinding, setReopening, {
        logged: 'Failed to reopen customer WeChat binding',
        shown: '暂时无法重新生成邀请二维码',
      }),
  }
}
