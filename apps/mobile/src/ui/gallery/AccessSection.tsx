/*
 * Shows alerts, system permissions and role permissions as three cards of buttons to try out. Most
 * buttons hand a promise of yes or no to `tell`, which writes the outcome into one shared
 * `answer`. That text stands in the second card only, also for questions asked from the other two.
 */
import { useState } from 'react'
import { showAlert } from '../../platform/alert'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { usePermissionCheck } from '../../services/rights/rights'
import { AppText } from '../AppText'
import { guardAction } from '../permissions/guardAction'
import { PermissionGate } from '../permissions/PermissionGate'
import { PermissionService } from '../permissions/PermissionService'
import { showPermissionSettingsAlert } from '../permissions/permissionDialogs'
import { GalleryButtons } from './GalleryButtons'
import { GalleryCard } from './GalleryCard'

export function AccessSection() {
  const [answer, setAnswer] = useState('')
  const { checkPermission } = usePermissionCheck()
  // Takes the promise, not a function, so the question is already being asked when this runs.
  // Answers overwrite one another: of two open questions, the one settled last stays on screen.
  const tell = (asked: Promise<boolean>) => {
    void asked.then((isYes) => setAnswer(isYes ? '可以' : '不可以'))
  }
  return (
    <>
      <GalleryCard title="提醒">
        <GalleryButtons
          actions={{
            消息: () => void showAlert({ title: '已保存', message: '打印机连接后会自动打印。' }),
            // The error is made on the spot and handed over, not thrown, so only its presentation
            // is tried.
            错误: () =>
              ErrorHandler.presentSceneError(new Error('库存不足'), '保存失败', '请稍后重试'),
            权限说明: () => tell(PermissionService.confirmCameraPurpose()),
            // Opens its dialog without going through `tell`, so the shown answer stays as it was.
            去设置: () => showPermissionSettingsAlert('需要相机权限', '请在设置中允许相机权限。'),
          }}
        />
      </GalleryCard>
      <GalleryCard title="系统权限">
        <GalleryButtons
          actions={{
            麦克风: () => tell(PermissionService.ensureMicrophonePermission()),
            相机: () => tell(PermissionService.ensureCameraPermission()),
            相册: () => tell(PermissionService.ensurePhotoLibraryPermission()),
          }}
        />
        <AppText role="meta">{`回答：${answer}`}</AppText>
      </GalleryCard>
      <GalleryCard title="岗位权限">
        <PermissionGate
          permission="sensitive.inventory.view"
          fallback={<AppText role="body">看不到库存</AppText>}
        >
          <AppText role="body">库存 128 件</AppText>
        </PermissionGate>
        <GalleryButtons
          actions={{
            // `onAllowed` does nothing on purpose: only the verdict of the guard is of interest,
            // and no document is voided.
            作废单据: () =>
              tell(guardAction({ permission: 'sales.void', checkPermission, onAllowed: () => {} })),
          }}
        />
      </GalleryCard>
    </>
  )
}
