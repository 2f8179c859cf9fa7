/** Keeps what is being typed in sight. The browser does so by itself. */

export { KeyboardAwareScrollView, KeyboardProvider } from 'react-native-keyboard-controller'
