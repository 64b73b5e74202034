import { useEffect, useRef } from 'react'

export type FilmProps = {
  readonly url: string
  /** Is read out in its place. */
  readonly label: string
  /** It plays, or could. */
  readonly onReady: () => void
  readonly onFailure: () => void
}

/** Fills its place with the whole picture of a film, which begins at once, and the device's own controls. */
export function Film({ url, label, onReady, onFailure }: FilmProps) {
  const video = useRef<HTMLVideoElement>(null)

  useEffect(() => {
    // A browser may want a touch first. The film then waits for one under its controls.
    video.current?.play().catch(() => {})
  }, [])

  return (
    // biome-ignore lint/a11y/useMediaCaption: the films have none
    <video
      ref={video}
      src={url}
      aria-label={label}
      controls
      playsInline
      disablePictureInPicture
      onPlaying={onReady}
      onCanPlay={onReady}
      onError={onFailure}
      style={{ width: '100%', height: '100%', objectFit: 'contain', display: 'block' }}
    />
  )
}
