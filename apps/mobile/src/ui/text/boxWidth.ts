export interface BoxLayoutReport {
  readonly nativeEvent: { readonly layout: { readonly width: number }; readonly target?: unknown }
}

export function boxWidth(layout: BoxLayoutReport): number {
  return layout.nativeEvent.layout.width
}
