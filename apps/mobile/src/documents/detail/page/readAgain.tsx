import { type ComponentType, createContext, useContext, useState } from 'react'

const ReadAgainContext = createContext<() => void>(() => {})

/** Starts the page over, as after a read that failed. */
export const useReadAgain = () => useContext(ReadAgainContext)

/** The view of one document, which can be started over from within. */
export function documentView<Props extends object>(View: ComponentType<Props>) {
  return function DocumentView(props: Props) {
    const [attempt, setAttempt] = useState(0)
    return (
      <ReadAgainContext value={() => setAttempt((count) => count + 1)}>
        <View key={attempt} {...props} />
      </ReadAgainContext>
    )
  }
}
