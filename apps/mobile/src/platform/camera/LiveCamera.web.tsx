import { useEffect, useImperativeHandle, useRef } from 'react'
import type { CodeInSight, LiveCameraProps, WantedCodes } from './cameraTypes'
import { readCodes } from './readCodes.web'

/** The browser asks as soon as the camera is opened. */
export const ASKS_BY_ITSELF = true

const FRAME_PAUSE_MS = 120

/** Browsers show their camera in a video, and leave the codes in it to us. */
export function LiveCamera({ ref, wantedCodes = 'all', onCodes, onUnavailable }: LiveCameraProps) {
  const video = useRef<HTMLVideoElement>(null)
  const latest = useRef({ onCodes, onUnavailable })
  latest.current = { onCodes, onUnavailable }
  useImperativeHandle(ref, () => ({
    takePhoto: async () => drawFrame(video.current)?.toDataURL('image/jpeg', 0.92),
  }))
  useEffect(() => {
    const closing = new AbortController()
    watch(closing.signal, {
      show: (stream) => {
        if (video.current) video.current.srcObject = stream
      },
      look: async () => {
        const frame = drawFrame(video.current)
        const codes = frame ? await readCodes(pixelsOf(frame), wantedCodes) : []
        if (codes.length > 0 && !closing.signal.aborted) latest.current.onCodes(codes)
      },
    }).catch(() => {
      if (!closing.signal.aborted) latest.current.onUnavailable()
    })
    return () => closing.abort()
  }, [wantedCodes])
  return <video ref={video} autoPlay muted playsInline style={FILLING} />
}

export async function readCodesOfPicture(
  address: string,
  wanted: WantedCodes = 'all',
): Promise<readonly CodeInSight[]> {
  return readCodes(await (await fetch(address)).blob(), wanted)
}

interface Watcher {
  readonly show: (stream: MediaStream) => void
  readonly look: () => Promise<void>
}

async function watch(closing: AbortSignal, { show, look }: Watcher): Promise<void> {
  const stream = await navigator.mediaDevices.getUserMedia({ video: WANTED_CAMERA })
  try {
    show(stream)
    while (!closing.aborted) {
      await look()
      await new Promise((resolve) => setTimeout(resolve, FRAME_PAUSE_MS))
    }
  } finally {
    for (const track of stream.getTracks()) track.stop()
  }
}

const WANTED_CAMERA: MediaTrackConstraints = {
  facingMode: 'environment',
  width: { ideal: 1920 },
  height: { ideal: 1080 },
}

const FILLING = {
  position: 'absolute',
  inset: 0,
  width: '100%',
  height: '100%',
  objectFit: 'cover',
} as const

function drawFrame(video: HTMLVideoElement | null): HTMLCanvasElement | undefined {
  if (!video?.videoWidth) return undefined
  const canvas = document.createElement('canvas')
  canvas.width = video.videoWidth
  canvas.height = video.videoHeight
  canvas.getContext('2d')?.drawImage(video, 0, 0)
  return canvas
}

function pixelsOf(canvas: HTMLCanvasElement): ImageData {
  const context = canvas.getContext('2d')
  if (!context) throw new Error('This browser draws no pictures')
  return context.getImageData(0, 0, canvas.width, canvas.height)
}
