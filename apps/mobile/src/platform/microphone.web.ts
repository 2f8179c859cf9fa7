import type { findSpeechRecorder as onDevices, Recording, StartRecording } from './microphone'

/** Little waits to be sent when the speaker ends. */
const PIECE_MS = 250

export const findSpeechRecorder: typeof onDevices = () =>
  'MediaRecorder' in globalThis && navigator.mediaDevices ? startRecording : undefined

const startRecording: StartRecording = async (onSound): Promise<Recording> => {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  const recorder = new MediaRecorder(stream)
  let handedOver = Promise.resolve()
  recorder.ondataavailable = ({ data }) => {
    // One after another: a piece out of its place spoils the rest.
    handedOver = handedOver.then(async () => onSound(await data.arrayBuffer()))
  }
  const ended = new Promise<void>((resolve) => {
    recorder.onstop = () => resolve()
  })
  recorder.start(PIECE_MS)
  const end = () => {
    if (recorder.state !== 'inactive') recorder.stop()
    // The browser shows that it listens as long as a track is open.
    for (const track of stream.getTracks()) track.stop()
  }
  return {
    stop: async () => {
      end()
      await ended
      await handedOver
    },
    drop: () => {
      recorder.ondataavailable = null
      end()
    },
  }
}
