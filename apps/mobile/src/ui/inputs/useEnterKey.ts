/** The key that ends a field closes the keyboard of the device. */
export const useEnterKey = (finish: (() => void) | undefined) => ({ onSubmitEditing: finish })
