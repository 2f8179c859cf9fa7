import { mobileContainer } from '../container'
import { systemApiClient } from '../settings/systemApi'

export type StaffService = Pick<
  typeof systemApiClient,
  'listStaff' | 'addStaff' | 'updateStaff' | 'deleteStaff' | 'updateShopRoles'
>

declare module '../container' {
  interface MobileServices {
    readonly STAFF_SERVICE: StaffService
  }
}

export function registerStaffService(): void {
  mobileContainer.register('STAFF_SERVICE', () => systemApiClient)
}
