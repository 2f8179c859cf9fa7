/**
 * Every screen of the signed-in application, with what it is opened with. A feature declares its own routes beside
 * its screens (`productScreens.ts`, `salesScreens.ts` …), so that `navigate` and `push` know them everywhere.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled where the screens are declared
export interface Routes {}

export type RouteName = keyof Routes

/** For types that ask for an index signature, which an interface lacks. */
export type RouteParams = { [Name in RouteName]: Routes[Name] }

/** Opened with nothing, as a picker does when it leads back to whoever opened it. */
export type PlainRouteName = {
  [Name in RouteName]: undefined extends Routes[Name] ? Name : never
}[RouteName]

/** A route, followed by its parameters where it needs some. */
export type RouteTarget<Name extends RouteName = RouteName> = Name extends unknown
  ? undefined extends Routes[Name]
    ? [name: Name, params?: Routes[Name]]
    : [name: Name, params: Routes[Name]]
  : never

declare global {
  namespace ReactNavigation {
    /** What `useNavigation` knows without being told. */
    interface RootParamList extends RouteParams {}
  }
}
