import type { NativeStackNavigationOptions } from '@react-navigation/native-stack'
import type { ComponentType } from 'react'
import type { NoAccessStateProps } from '../permissions/NoAccessState'
import type { PermissionKeys } from '../permissions/PermissionGate'
import type { Routes } from './routes'

/**
 * How a screen is headed and whom it is for. `navigate` has checked what it is opened with, so the functions here
 * can rely on it.
 */
export interface ScreenSettings<Params = object | undefined> {
  /** A `lazyScreen`, unless the start may show it. Without it the route is known, but not open yet. */
  readonly component?: ComponentType
  /** Without a title the screen draws a header of its own. */
  readonly title?: string
  titleFor?(params: Params): string
  /** Who may open it; without it, everybody. */
  readonly access?: PermissionKeys
  accessFor?(params: Params): PermissionKeys
  /** What the others read. */
  readonly denied?: Pick<NoAccessStateProps, 'title' | 'message'>
  /** For screens that write a document: the header leads to the past ones of its kind. */
  readonly pastDocuments?: NonNullable<Routes['DocumentCenter']>['initialTab']
  readonly options?: NativeStackNavigationOptions
}

export interface MainScreen extends ScreenSettings {
  readonly name: string
}

/** For pages like dialogs. As modals they would lie, on iOS, above the dialogs that they open. */
export const FROM_BELOW = { animation: 'slide_from_bottom' } as const

/** The routes of one feature, each with its settings. */
export function createScreens<Group extends Partial<Routes>>(
  screens: {
    readonly [Name in keyof Group]: ScreenSettings<Group[Name]>
  },
): readonly MainScreen[] {
  return Object.entries(screens).map(([name, settings]) => ({ name, ...settings }))
}
