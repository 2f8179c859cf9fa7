import { permissionDeniedMessage } from '@corvane/shared/records'
import { useNavigation, useRoute } from '@react-navigation/native'
import type { ComponentType } from 'react'
import type { MainScreen } from '../../ui/navigation/screens'
import { NoAccessState } from '../../ui/permissions/NoAccessState'
import { PermissionGate, type PermissionKeys } from '../../ui/permissions/PermissionGate'
import { ErrorBoundary } from '../ErrorBoundary'

/** A screen whose failure concerns no other screen, and which opens for those only whom it is for. */
export function guardScreen(screen: MainScreen, Screen: ComponentType): ComponentType {
  return function GuardedScreen() {
    const { params } = useRoute()
    const keys = screen.accessFor?.(params) ?? screen.access
    return (
      <ErrorBoundary name={screen.name}>
        {keys ? (
          <PermissionGate {...keys} fallback={<Denied keys={keys} {...screen.denied} />}>
            <Screen />
          </PermissionGate>
        ) : (
          <Screen />
        )}
      </ErrorBoundary>
    )
  }
}

interface DeniedProps {
  readonly keys: PermissionKeys
  readonly title?: string | undefined
  readonly message?: string | undefined
}

function Denied({ keys, title, message = permissionDeniedMessage(listKeys(keys)) }: DeniedProps) {
  const navigation = useNavigation()
  return (
    <NoAccessState
      title={title}
      message={message}
      onGoBack={navigation.canGoBack() ? navigation.goBack : undefined}
    />
  )
}

function listKeys({ permission, anyPermission, allPermissions }: PermissionKeys) {
  return permission ?? anyPermission ?? allPermissions ?? []
}
