import { WebFrame } from '@/platform/device/webFrame'
import { type PlayerProps, PlayerStage } from './PlayerStage'

const READY_LIMIT_MS = 20_000

/** Shows the page on the web that plays a film. The page says when it can. */
export function WalkthroughWeb({ url, cover }: PlayerProps) {
  return (
    <PlayerStage cover={cover} limitMs={READY_LIMIT_MS}>
      {({ onReady }) => (
        <WebFrame
          url={url}
          label="الفيديو"
          onMessage={(message) => message === 'walkthrough:ready' && onReady()}
        />
      )}
    </PlayerStage>
  )
}
