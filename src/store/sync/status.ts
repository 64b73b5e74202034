/**
 * The one phase that the sync status shows. A new phase must last a while before it replaces the shown one,
 * so that a quick save or a short gap in the line never flickers past. Pure; times are milliseconds.
 */

export type SyncPhase =
  'first-load' | 'loaded' | 'failed' | 'stale' | 'offline' | 'saving' | 'review' | 'saved'

/** "offline": the phone has no network. "unreachable": it has one, but the database does not answer. */
export type ConnectionState = 'online' | 'unreachable' | 'offline'

export type StatusInput = {
  readonly now: number
  readonly online: boolean
  /** Absent while it is not known. */
  readonly reachable?: boolean
  readonly pending: number
  readonly failed: number
  readonly review: number
  readonly firstLoad: { readonly active: boolean; readonly doneAt?: number }
  readonly lastSyncAt?: number
}

/** How things stand at this instant. */
export type RawStatus = { readonly phase: SyncPhase; readonly connection: ConnectionState }

export type HoldState = {
  /** Absent until the first phase has lasted long enough. */
  readonly shown?: SyncPhase
  readonly candidate: SyncPhase
  /** When the candidate first appeared. */
  readonly since: number
}

export const STALE_AFTER_MS = 12 * 60 * 60_000

export const LOADED_FOR_MS = 4_000

export function connectionOf({
  online,
  reachable,
}: Pick<StatusInput, 'online' | 'reachable'>): ConnectionState {
  if (!online) return 'offline'
  return reachable === false ? 'unreachable' : 'online'
}

export function isStale(input: Pick<StatusInput, 'now' | 'online' | 'reachable' | 'lastSyncAt'>): boolean {
  const { now, lastSyncAt } = input
  return connectionOf(input) !== 'online' && lastSyncAt !== undefined && now - lastSyncAt > STALE_AFTER_MS
}

export function rawStatus(input: StatusInput): RawStatus {
  return { phase: phaseOf(input), connection: connectionOf(input) }
}

function phaseOf(input: StatusInput): SyncPhase {
  const { now, pending, failed, review, firstLoad } = input
  if (firstLoad.active) return 'first-load'
  if (failed > 0) return 'failed'
  if (connectionOf(input) !== 'online') return isStale(input) ? 'stale' : 'offline'
  if (pending > 0) return 'saving'
  if (review > 0) return 'review'
  return firstLoad.doneAt !== undefined && now - firstLoad.doneAt < LOADED_FOR_MS ? 'loaded' : 'saved'
}

/** How long the raw phase must last before it replaces the shown one. */
export function holdFor({ phase, connection }: RawStatus, shown: SyncPhase | undefined): number {
  switch (phase) {
    case 'saved':
      if (!shown) return 0
      return shown === 'saving' ? 600 : 1_500
    case 'saving':
      return 2_000
    case 'offline':
    case 'stale':
      return connection === 'offline' ? 2_500 : 12_000
    default:
      return 0
  }
}

export function stepSync(previous: HoldState | undefined, raw: RawStatus, now: number): HoldState {
  const state =
    previous?.candidate === raw.phase
      ? previous
      : { shown: previous?.shown, candidate: raw.phase, since: now }
  const dueAt = nextWake(state, raw)
  return dueAt !== undefined && now >= dueAt ? { ...state, shown: state.candidate } : state
}

/** When the candidate will have lasted long enough; nothing when it is shown already. */
export function nextWake({ shown, candidate, since }: HoldState, raw: RawStatus): number | undefined {
  return shown === candidate ? undefined : since + holdFor(raw, shown)
}
