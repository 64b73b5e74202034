/*
 * Passes the film's reports to the stage and sets no limit on the wait.
 */
import { Film } from '@/platform/device/film'
import { type PlayerProps, PlayerStage } from './PlayerStage'

/** Plays a film's file. */
export function WalkthroughVideo({ url, cover }: PlayerProps) {
  return <PlayerStage cover={cover}>{(events) => <Film url={url} label="الفيديو" {...events} />}</PlayerStage>
}
