import { useEffect, useRef } from 'react'

export type WebFrameProps = {
  readonly url: string
  /** Is read out in its place. */
  readonly label: string
  /** The page has said something. It is told nothing in return. */
  readonly onMessage: (message: unknown) => void
}

/** Fills its place with a page of the web, which may play films without being touched. */
export function WebFrame({ url, label, onMessage }: WebFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null)

  useEffect(() => {
    const hear = ({ source, data }: MessageEvent) => {
      // Any window can send messages to this one.
      if (source && source === frame.current?.contentWindow) onMessage(data)
    }
    addEventListener('message', hear)
    return () => removeEventListener('message', hear)
  }, [onMessage])

  return (
    <iframe
      ref={frame}
      src={url}
      title={label}
      allow="autoplay; fullscreen"
      sandbox="allow-scripts allow-same-origin"
      style={{ width: '100%', height: '100%', border: 0, display: 'block' }}
    />
  )
}
