/*
 * Carries a deletion from the button to the list: permission, confirmation, the deletion itself,
 * then the way back. While it runs, `useHeldScreen` keeps the screen open, and `state` tells the
 * screen which button to show. The hold has to end before any navigation, because it blocks the
 * hook's own steps as well as the user's. The plan for the way back comes from
 * `planPartnerDeletionNavigation`; here it is just carried out.
 */
import { permissionDeniedMessage } from '@corvane/shared/records'
import { useRoute } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { createLogger } from '../../log/logger'
import { showAlert } from '../../platform/alert'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { usePermissionCheck } from '../../services/rights/rights'
import { useIsMounted } from '../../services/tasks/useIsMounted'
import { askIfSure } from '../../ui/alerts/askIfSure'
import type { Routes } from '../../ui/navigation/routes'
import { type MainNavigation, useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { guardAction } from '../../ui/permissions/guardAction'
import { usePartnerActions } from '../services/usePartnerActions'
import { planPartnerDeletionNavigation } from './plan'
import { DELETION_TEXTS, describeDeletedPartner } from './texts'

type DeletionState = 'asking' | 'deleting' | 'deleted'

const logger = createLogger('PartnerDeletionWarning')

/** One deletion for each screen. It stays open until the answer is there, and then leads to the list. */
export function usePartnerDeletion({
  partnerType,
  partnerId,
  partnerName,
}: Routes['PartnerDeletionWarning']) {
  const navigation = useMainNavigation()
  // The key of this very screen, by which the plan can tell whether it is still on top.
  const { key: warningRouteKey } = useRoute()
  const { checkPermission } = usePermissionCheck()
  const { deletePartner } = usePartnerActions(partnerType)
  const [state, setState] = useState<DeletionState>('asking')
  const isMounted = useIsMounted()
  const { hold, release } = useHeldScreen(navigation)
  const { permission, subject } = DELETION_TEXTS[partnerType]
  const partner = { partnerType, partnerId }

  const returnToList = () => {
    // The partner is already deleted when this runs, so a failure here is logged and not shown as
    // a failed deletion.
    try {
      const { index, routes } = navigation.getState()
      // Copies just the fields the planner needs, and leaves `params` out altogether when a route
      // has none.
      const open = routes.map(({ key, name, params }) => ({ key, name, ...(params && { params }) }))
      const deleted = { ...partner, warningRouteKey }
      const plan = planPartnerDeletionNavigation({ index, routes: open }, deleted)
      // Another screen was opened above the warning, and closing it would take the user away from
      // it.
      if (!plan) {
        const reason = 'warning_not_current'
        logger.warn('partner deletion navigation skipped', { ...partner, reason })
      } else if (plan.kind === 'pop') {
        navigation.pop(plan.count)
      } else {
        navigation.reset({ index: plan.index, routes: [...plan.routes] })
      }
    } catch (error) {
      logger.warn('partner deletion navigation failed', { error, ...partner })
    }
  }

  const remove = async () => {
    // A second confirmation while one deletion is running ends here, so `deletePartner` is not
    // called twice at once.
    if (!hold()) return
    setState('deleting')
    try {
      await deletePartner(partnerId)
    } catch (error) {
      // Let go on failure too, or the user could not leave the screen.
      release()
      // Once the screen is gone there is nowhere to show the error in context, so it is only
      // logged.
      if (isMounted.current) {
        setState('asking')
        ErrorHandler.handleWithTitle(error, '删除失败', `Delete ${partnerType}`)
      } else {
        logger.warn('partner deletion failed after unmount', { error, ...partner })
      }
      return
    }
    // Must come before `returnToList`: the pop or reset would otherwise be stopped by the
    // `beforeRemove` listener.
    release()
    if (!isMounted.current) return
    // Set before leaving, so that the screen offers the return button if the navigation is skipped
    // or fails.
    setState('deleted')
    returnToList()
  }

  const confirm = async () => {
    const isSure = await askIfSure({
      title: '最终确认',
      message: `${describeDeletedPartner(partnerType, partnerName)}删除后将无法继续用于新业务，是否确认删除？`,
      answer: `确认删除${subject}`,
    })
    // Saying no changes nothing: the state is still `asking` and the screen was not held yet.
    if (isSure) await remove()
  }

  return {
    state,
    returnToList,
    askToDelete: () =>
      guardAction({
        permission,
        checkPermission,
        deniedMessage: permissionDeniedMessage(permission),
        onAllowed: confirm,
      }),
  }
}

/** Refuses to close the screen while it is held, and says so once. */
function useHeldScreen(navigation: MainNavigation) {
  // Undefined while the screen is free. A ref, not state, so that the listener sees a change at
  // once, without waiting for a render.
  const held = useRef<{ isTold: boolean }>(undefined)
  // `addListener` returns its own unsubscribe function, which the effect passes on as its cleanup.
  useEffect(
    () =>
      navigation.addListener('beforeRemove', (event) => {
        if (!held.current) return
        event.preventDefault()
        // Each further attempt to leave is still refused, but without another alert. A new hold
        // starts with `isTold` false and may tell again.
        if (held.current.isTold) return
        held.current.isTold = true
        void showAlert({ title: '正在删除', message: '删除完成后会自动返回列表，请稍候。' })
      }),
    [navigation],
  )
  // A swipe would take the screen away without asking.
  const allowSwipe = (gestureEnabled: boolean) => navigation.setOptions({ gestureEnabled })
  return {
    /** False when it is held already. */
    hold: () => {
      // Checked and set without a pause in between, so two calls in a row can't both get true.
      if (held.current) return false
      held.current = { isTold: false }
      allowSwipe(false)
      return true
    },
    release: () => {
      held.current = undefined
      allowSwipe(true)
    },
  }
}
