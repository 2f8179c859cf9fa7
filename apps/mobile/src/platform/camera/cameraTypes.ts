import type { Ref } from 'react'

export interface CodeInSight {
  readonly value: string
  /** The symbology, as the detector names it. */
  readonly type: string
}

/** Codes of payment and contacts often stand beside the barcodes of goods. */
export type WantedCodes = 'all' | 'qr'

export interface LiveCameraHandle {
  /** The address of the picture; undefined while the camera isn't ready. */
  readonly takePhoto: () => Promise<string | undefined>
}

export interface LiveCameraProps {
  readonly ref: Ref<LiveCameraHandle>
  readonly wantedCodes?: WantedCodes
  /** Called for each frame that shows any. */
  readonly onCodes: (codes: readonly CodeInSight[]) => void
  /** There is no camera, or somebody else has it. */
  readonly onUnavailable: () => void
}
