import type { SystemStaff } from '@corvane/shared/records'
import { useCallback, useState } from 'react'
import { mobileContainer } from '../container'
import { ErrorHandler } from '../errors/errorHandler'
import { useLatestTask } from '../tasks/useLatestTask'
import type { StaffService } from './staffService'

type Arguments<Operation extends keyof StaffService> = Parameters<StaffService[Operation]>

/** The staff list of a screen. A load that fails stands in `error`; a change that fails is thrown to the screen. */
export function useStaffManagement() {
  const [service] = useState(() => mobileContainer.resolve('STAFF_SERVICE'))
  const [staff, setStaff] = useState<readonly SystemStaff[]>([])
  const [isLoading, setLoading] = useState(false)
  const [error, setError] = useState<Error | null>(null)
  const task = useLatestTask()

  const fetchStaff = useCallback(
    async (...params: Arguments<'listStaff'>): Promise<void> => {
      const load = task.begin()
      setLoading(true)
      setError(null)
      try {
        const loaded = await service.listStaff(...params)
        if (task.isCurrent(load)) setStaff(loaded)
      } catch (failure) {
        if (!task.isCurrent(load)) return
        setError(failure instanceof Error ? failure : new Error(String(failure)))
        ErrorHandler.handleSilent(failure, 'Fetch staff failed')
      } finally {
        if (task.isCurrent(load)) setLoading(false)
      }
    },
    [service, task],
  )

  async function change<Result>(context: string, work: () => Promise<Result>): Promise<Result> {
    setLoading(true)
    try {
      return await work()
    } catch (failure) {
      ErrorHandler.handleSilent(failure, context)
      throw failure
    } finally {
      setLoading(false)
    }
  }

  function changeAndReload<Result>(context: string, work: () => Promise<Result>): Promise<Result> {
    return change(context, async () => {
      const result = await work()
      await fetchStaff()
      return result
    })
  }

  return {
    staff,
    isLoading,
    error,
    fetchStaff,
    addStaff: (...added: Arguments<'addStaff'>) =>
      changeAndReload('Add staff failed', () => service.addStaff(...added)),
    updateStaff: (...changes: Arguments<'updateStaff'>) =>
      changeAndReload('Update staff failed', () => service.updateStaff(...changes)),
    updateShopRoles: (...roles: Arguments<'updateShopRoles'>) =>
      changeAndReload('Update shop roles failed', () => service.updateShopRoles(...roles)),
    deleteStaff: (id: string) =>
      change('Delete staff failed', async () => {
        await service.deleteStaff(id)
        setStaff((known) => known.filter((member) => member.id !== id))
      }),
  }
}
