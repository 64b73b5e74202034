/**
 * The WhatsApp number of the account, which is not the one printed on invoices. The service says whether
 * it must be confirmed; all who ask share one answer for the run of the app.
 */
import { useEffect } from 'react'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import { createCell, useCell } from '@/store/base/cell'
import { useDemo } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { clientKind } from '@/store/webService/account'
import { askService } from '@/store/webService/askService'

type AccountPhone = {
  readonly loaded: boolean
  readonly verified: boolean
  readonly required: boolean
  /** In international form. */
  readonly phone?: string
  /** Confirmed with a code, or set by the owner of the business for one of his staff. */
  readonly via?: 'code' | 'staff'
  /** A number that the service proposes for the form. */
  readonly suggest?: string
}

const UNKNOWN: AccountPhone = { loaded: false, verified: false, required: false }

const known = createCell<{ readonly uid: string; readonly value: AccountPhone } | undefined>(undefined)

const skipped = createCell(false)

let reading: Promise<void> | undefined

export const signedInUid = () => getFirebaseAuth().currentUser?.uid

/** Joins the read that is under way, if there is one. It never fails. */
export async function refreshAccountPhone(): Promise<void> {
  const uid = signedInUid()
  if (!uid) return
  reading ??= read(uid).then(() => {
    reading = undefined
    // Whoever has signed in meanwhile found a read under way, and it was not his.
    return signedInUid() === uid ? undefined : refreshAccountPhone()
  })
  return reading
}

async function read(uid: string): Promise<void> {
  const answer = await askService<AccountPhone>(`/api/account/phone?client=${clientKind()}`).catch(() => null)
  if (!answer) return
  const { verified, required, phone, via, suggest } = answer
  const value = {
    loaded: true,
    verified: verified === true,
    required: required === true,
    phone,
    via,
    suggest,
  }
  known.set({ uid, value })
}

export function noteVerified(uid: string, phone: string | undefined): void {
  known.set({ uid, value: { loaded: true, verified: true, required: false, phone, via: 'code' } })
}

/** Lifts the need until the app is started again. */
function skip(): void {
  skipped.set(true)
}

export function useAccountPhone(): AccountPhone & { readonly need: boolean; readonly skip: () => void } {
  const { status, user, online } = useSession()
  const isDemo = useDemo()
  const last = useCell(known)
  const isSkipped = useCell(skipped)
  const uid = user?.uid
  const canAsk = status === 'authed' && online && !isDemo

  useEffect(() => {
    if (canAsk && uid && known.get()?.uid !== uid) refreshAccountPhone()
  }, [canAsk, uid])

  const value = last && last.uid === uid ? last.value : UNKNOWN
  return { ...value, need: canAsk && value.required && !value.verified && !isSkipped, skip }
}
