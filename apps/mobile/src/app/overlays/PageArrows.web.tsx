/*
 * In a browser, this turns the pages of the picture pager by arrow keys and, where the pointer can
 * hover, by two round buttons. Both ways meet in one function that checks the range and then
 * reports the new index to the parent, which owns it. The pager takes this component away while a
 * picture is zoomed, and the key listener goes with it.
 */
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { TouchArea } from '../../ui/containers/TouchArea'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors } from '../../ui/tokens'
import type { PageArrows as ArrowsOfDevice, PageArrowsProps } from './PageArrows'

/**
 * Asked once, when the module loads; the answer isn't renewed later.
 */
const HAS_MOUSE = matchMedia('(hover: hover)').matches

/** A mouse can't swipe: it has a button at each side, and the keyboard its arrows. */
export const PageArrows: typeof ArrowsOfDevice = (props) => {
  // The listener stays the same between renders, so it reads the newest index here rather than the
  // one it was created with.
  const latest = useLatestRef(props)
  useEffect(() => {
    const onKeyDown = ({ key }: KeyboardEvent) => {
      if (key === 'ArrowLeft') turn(latest.current, -1)
      if (key === 'ArrowRight') turn(latest.current, 1)
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [latest])
  // Stands below the effect, so the keys work even where no buttons are drawn.
  if (!HAS_MOUSE) return null
  return (
    <>
      {props.index > 0 && (
        <TouchArea
          accessibilityLabel="上一张"
          hitSlop={HIT_SLOP}
          onPress={() => turn(props, -1)}
          style={[styles.arrow, styles.left]}
        >
          <AppIcon name="ChevronLeft" color={Colors.text.onPrimary} />
        </TouchArea>
      )}
      {props.index < props.count - 1 && (
        <TouchArea
          accessibilityLabel="下一张"
          hitSlop={HIT_SLOP}
          onPress={() => turn(props, 1)}
          style={[styles.arrow, styles.right]}
        >
          <AppIcon name="ChevronRight" color={Colors.text.onPrimary} />
        </TouchArea>
      )}
    </>
  )
}

function turn({ index, count, onTurn }: PageArrowsProps, step: -1 | 1): void {
  // With 3 pictures, a step of 1 from index 2 gives 3 and is dropped.
  const next = index + step
  if (next >= 0 && next < count) onTurn(next)
}

const HIT_SLOP = { top: 8, bottom: 8, left: 8, right: 8 } as const

const styles = StyleSheet.create({
  arrow: {
    position: 'absolute',
    top: '50%',
    marginTop: -20,
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 20,
    backgroundColor: Colors.overlay.imageBadge,
  },
  left: { left: 12 },
  right: { right: 12 },
})
