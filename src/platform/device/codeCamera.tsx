/** The back camera, reading barcodes. This one is the browser's. */
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'

/**
 * "askable": he was never asked, or may be asked again. "refused": only the settings of his phone or browser can
 * undo it. "absent": there is no camera, or another app has it.
 */
export type CameraAccess = 'granted' | 'askable' | 'refused' | 'absent'

export type CodeCameraProps = {
  /** Called for every picture that shows a code, several times a second. */
  onCode: (text: string) => void
  /** There will be no picture, or nothing to read it with. */
  onFailure: () => void
}

const ACCESS_OF: Record<PermissionState, CameraAccess> = {
  granted: 'granted',
  prompt: 'askable',
  denied: 'refused',
}

const BACK_CAMERA: MediaStreamConstraints = {
  video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
}

/** The rest between two looks leaves a slow phone time for everything else. */
const REST_MS = 80

/** Finer pictures take longer and show no more of a code that fills the frame. */
const MOST_PIXELS_WIDE = 1000

/** The page where the user can allow the camera again. A browser lets no page open its settings. */
export const openCameraSettings: (() => void) | undefined = undefined

export function useCameraAccess(): readonly [access: CameraAccess, ask: () => void] {
  const [access, setAccess] = useState<CameraAccess>('askable')

  const look = useCallback(async () => {
    // Some browsers know no such permission, and then only asking can tell.
    const known = await navigator.permissions?.query({ name: 'camera' }).catch(() => undefined)
    setAccess(known ? ACCESS_OF[known.state] : 'askable')
  }, [])

  useEffect(() => void look(), [look])

  const ask = () => {
    openStream().then(
      (stream) => {
        stopStream(stream)
        setAccess('granted')
      },
      (error: unknown) => (isRefusal(error) ? look() : setAccess('absent')),
    )
  }
  return [access, ask]
}

const isRefusal = (error: unknown) => error instanceof DOMException && error.name === 'NotAllowedError'

async function openStream(): Promise<MediaStream> {
  // Absent on a page that did not come over https.
  if (!navigator.mediaDevices) throw new Error('This page may use no camera.')
  return navigator.mediaDevices.getUserMedia(BACK_CAMERA)
}

function stopStream(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}

export function CodeCamera({ onCode, onFailure }: CodeCameraProps) {
  const video = useRef<HTMLVideoElement>(null)
  const report = useEffectEvent(onCode)
  const fail = useEffectEvent(onFailure)

  useEffect(() => {
    const closing = new AbortController()
    if (video.current) {
      watch(video.current, (text) => report(text), closing.signal).catch((error: unknown) => {
        if (closing.signal.aborted) return
        console.warn('[camera] cannot read codes', error)
        fail()
      })
    }
    return () => closing.abort()
  }, [])

  return <video ref={video} muted playsInline style={FILLS} />
}

const FILLS = { width: '100%', height: '100%', objectFit: 'cover' } as const

async function watch(
  video: HTMLVideoElement,
  report: (text: string) => void,
  signal: AbortSignal,
): Promise<void> {
  const reader = import('./codeReader')
  const stream = await openStream()
  signal.addEventListener('abort', () => stopStream(stream))
  if (signal.aborted) return stopStream(stream)
  video.srcObject = stream
  await video.play()
  const { readCode } = await reader

  const pen = document.createElement('canvas').getContext('2d', { willReadFrequently: true })
  while (!signal.aborted) {
    const picture = pen && pictureOf(video, pen)
    const code = picture && (await readCode(picture))
    if (code && !signal.aborted) report(code)
    await new Promise((resolve) => setTimeout(resolve, REST_MS))
  }
}

/** The part that he sees, or a code beside the frame would be read. Nothing while the page is hidden. */
function pictureOf(video: HTMLVideoElement, pen: CanvasRenderingContext2D): ImageData | undefined {
  const { videoWidth, videoHeight, clientWidth, clientHeight } = video
  const scale = Math.max(clientWidth / videoWidth, clientHeight / videoHeight)
  const width = Math.round(clientWidth / scale)
  const height = Math.round(clientHeight / scale)
  if (document.hidden || !(width > 0 && height > 0)) return undefined

  const shrink = Math.min(1, MOST_PIXELS_WIDE / width)
  const [across, down] = [Math.round(width * shrink), Math.round(height * shrink)]
  Object.assign(pen.canvas, { width: across, height: down })
  const [x, y] = [(videoWidth - width) / 2, (videoHeight - height) / 2]
  pen.drawImage(video, x, y, width, height, 0, 0, across, down)
  return pen.getImageData(0, 0, across, down)
}
