/**
 * The search at the door, and all ways in: a button, the Enter of a reader, the camera. It lives outside React's
 * state, so a key redraws the field and nothing else.
 */
import { checkIn } from '@/books/memberships/checkIns'
import { memberMeant, walksIn } from '@/core/memberships/door'
import { checkInId } from '@/core/memberships/memberships'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { resolveScan } from '@/core/till/resolveScan'
import { isoDay } from '@/core/values/days'
import { createCell, type Source } from '@/store/base/cell'
import { storedRow } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { useCardHolder, useMember, useMemberSearch } from '@/store/views/memberships'
import { useScanContext } from '@/store/views/scanContext'
import { alertRefusal } from '@/ui/notices/refusals'
import type { ScanOutcome } from '@/ui/scanner/CameraScan'
import { scanFeedback } from '@/ui/scanner/scanFeedback'

type Search = {
  readonly text: string
  readonly picked?: RecordId
  /** More may follow at once. */
  readonly isTyping?: boolean
  /** The text is a card that was read to its end, or means nobody: what follows is another one. */
  readonly isOver?: boolean
}

export type Door = {
  readonly search: Source<Search>
  readonly type: (typed: string) => void
  /** Answers the Enter that came with this text. */
  readonly submit: (text: string) => Promise<void>
  readonly pick: (customerId: RecordId) => void
  readonly letIn: (customerId: RecordId, outside?: boolean) => Promise<void>
  /** `onChoice` is for a member about whom somebody has to decide. */
  readonly scan: (code: string, onChoice: () => void) => ScanOutcome
}

const NOTHING: Search = { text: '' }

const hasCome = (customerId: RecordId) => storedRow('checkIns', checkInId(isoDay(), customerId)) !== undefined

async function recordVisit(customerId: RecordId, outside?: boolean): Promise<boolean> {
  try {
    await checkIn({ customerId, outside })
    return true
  } catch (error) {
    alertRefusal(error, 'تعذّر التسجيل', 'تعذّر التسجيل. حاول مجددًا.')
    return false
  }
}

export function openDoor(): Door {
  const search = createCell(NOTHING)

  function type(typed: string) {
    const { text, isOver } = search.get()
    const isAnother = isOver && typed.length > text.length && typed.startsWith(text)
    search.set({ text: isAnother ? typed.slice(text.length) : typed, isTyping: true })
  }

  async function submit(text: string) {
    const cardHolder = useCardHolder.read(text)
    const found = cardHolder ? NO_ROWS : useMemberSearch.read(text)
    const { text: shown, picked } = search.get()
    const id = memberMeant(found, { picked: text === shown ? picked : undefined, cardHolder })
    const view = useMember.read(id)?.view
    if (!id || !walksIn(view, { cameToday: hasCome(id), maySell: getCapabilities().sell })) {
      return search.set({ text, picked, isOver: found.length === 0 })
    }
    scanFeedback('ok', true)
    // The next card may be read before this visit is written.
    search.set(NOTHING)
    const isRecorded = await recordVisit(id)
    if (!isRecorded && search.get() === NOTHING) search.set({ text, picked: id })
  }

  async function letIn(customerId: RecordId, outside?: boolean) {
    const asked = search.get()
    const isRecorded = await recordVisit(customerId, outside)
    if (isRecorded && search.get() === asked) search.set(NOTHING)
  }

  function scan(code: string, onChoice: () => void): ScanOutcome {
    const { hit } = resolveScan(code, useScanContext.read({ members: true }))
    const member = hit?.kind === 'member' ? storedRow('customers', hit.customerId) : undefined
    if (hit?.kind !== 'member' || !member) {
      scanFeedback('miss', true)
      return undefined
    }
    const { id, name } = member
    const cameToday = hasCome(id)
    if (walksIn(hit.view, { cameToday, maySell: getCapabilities().sell })) {
      scanFeedback('ok', true)
      void recordVisit(id)
      return name
    }
    scanFeedback(cameToday && hit.view?.state === 'active' ? 'ok' : 'miss', true)
    search.set({ text: name, picked: id })
    onChoice()
    return name
  }

  const pick = (picked: RecordId) => search.set({ text: search.get().text, picked })

  return { search, type, submit, pick, letIn, scan }
}
