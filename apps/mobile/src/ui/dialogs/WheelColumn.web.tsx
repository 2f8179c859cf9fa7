import {
  type CSSProperties,
  type MouseEvent,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
} from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { AppText } from '../AppText'
import type { WheelColumnProps } from './WheelColumn'

/** The browser itself turns the column: by touch, mouse wheel and arrow keys. */
export function WheelColumn({ unit, values, value, itemHeight, onPick }: WheelColumnProps) {
  const id = useId()
  const column = useRef<HTMLDivElement>(null)
  const index = Math.max(0, values.indexOf(value))
  const turnTo = (item: number) =>
    column.current?.scrollTo({ top: item * itemHeight, behavior: 'smooth' })
  const turnBack = useLatestRef(() => turnTo(index))
  const turning = useTurning(() => {
    const reached = values[Math.round((column.current?.scrollTop ?? 0) / itemHeight)]
    if (reached === undefined || reached === value) return
    onPick(reached)
    // A refused value leaves the drawing as it was, and the column where the user turned it.
    requestAnimationFrame(() => turnBack.current())
  })
  useLayoutEffect(() => {
    column.current?.scrollTo({ top: index * itemHeight })
  }, [index, itemHeight])

  const turnToPressed = ({ clientY, currentTarget }: MouseEvent) => {
    const { top, height } = currentTarget.getBoundingClientRect()
    turnTo(index + Math.round((clientY - top - height / 2) / itemHeight))
  }
  return (
    <div
      ref={column}
      role="listbox"
      tabIndex={0}
      aria-label={unit}
      aria-activedescendant={`${id}${value}`}
      onClick={turnToPressed}
      onPointerDown={turning.touch}
      onWheel={turning.touch}
      onKeyDown={turning.touch}
      onScroll={turning.scroll}
      style={{ ...COLUMN, height: itemHeight * ITEMS_IN_SIGHT }}
    >
      <div style={{ padding: `${(itemHeight * (ITEMS_IN_SIGHT - 1)) / 2}px 0` }}>
        {values.map((item) => (
          <div
            key={item}
            id={`${id}${item}`}
            role="option"
            tabIndex={-1}
            aria-selected={item === value}
            style={{ ...ITEM, height: itemHeight }}
          >
            <AppText role="body">{`${item}${unit}`}</AppText>
          </div>
        ))}
      </div>
    </div>
  )
}

const REST_MS = 120

/** Calls back when a column that the user has turned comes to rest, or at once when he goes on: 确定 saves what he sees. */
function useTurning(onRest: () => void) {
  const latest = useLatestRef(onRest)
  const isTouched = useRef(false)
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => {
    const settle = () => {
      if (rest.current === undefined) return
      clearTimeout(rest.current)
      rest.current = undefined
      latest.current()
    }
    const goesOn = ['pointerdown', 'keydown']
    for (const event of goesOn) window.addEventListener(event, settle, true)
    return () => {
      clearTimeout(rest.current)
      for (const event of goesOn) window.removeEventListener(event, settle, true)
    }
  }, [latest])
  return {
    touch: () => {
      isTouched.current = true
    },
    scroll: () => {
      clearTimeout(rest.current)
      if (!isTouched.current) return
      rest.current = setTimeout(() => {
        rest.current = undefined
        latest.current()
      }, REST_MS)
    },
  }
}

/** The chosen one, and so much of its neighbours that their text is whole. */
const ITEMS_IN_SIGHT = 2.6

const FADE = 'linear-gradient(transparent, black 35%, black 65%, transparent)'

const COLUMN: CSSProperties = {
  flex: 1,
  overflowY: 'scroll',
  overscrollBehavior: 'contain',
  scrollSnapType: 'y mandatory',
  scrollbarWidth: 'none',
  maskImage: FADE,
  cursor: 'pointer',
}

const ITEM: CSSProperties = {
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  scrollSnapAlign: 'center',
}
