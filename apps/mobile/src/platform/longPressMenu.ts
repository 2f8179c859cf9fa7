/** Keeps the system from answering a long press while the user speaks. Phones let go of it by themselves. */
export function holdOffLongPressMenu(): () => void {
  return () => {}
}
