/** Screens are read from further away, and hit with a finger, on every device that isn't a browser's. */
export const useHasMouse = () => false
