/** The exchange rates that the owner notes, and the currencies of his space. */
import { saveSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { isPfCurrency, type PersonalSettings } from '@/core/personal/currencies'
import { type PersonalRate, pfRateProblem } from '@/core/personal/rates'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import { isIsoDay, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { homeCurrency, inPersonalSpace } from './space'

export type PfRateInput = Pick<PersonalRate, 'currency' | 'rate'> & Partial<Pick<PersonalRate, 'on' | 'note'>>

const CHOOSE_A_CURRENCY = 'اختر العملة.'

/** Takes the place of what was noted for the same currency and day. */
export function savePfRate({ currency, rate, on = isoDay(), note }: PfRateInput): Promise<RecordId> {
  return inPersonalSpace(async () => {
    // Read inside the turn, so that a change of home queued earlier already counts. It throws
    // while the stored settings have not arrived.
    const base = homeCurrency()
    // A rate prices foreign money in the home currency, so the home currency itself can have none.
    if (!isPfCurrency(currency) || currency === base) throw new LedgerRefusal(CHOOSE_A_CURRENCY)
    refuseIf(pfRateProblem(rate))
    // The day becomes part of the record's address.
    if (!isIsoDay(on)) throw new LedgerRefusal('اختر التاريخ.')

    // For example 'USD-LYD-2024-05-10'. With the base in the id, a rate noted against a former
    // home is not overwritten.
    const id = `${currency}-${base}-${on}`
    const stored = storedRow('pfRates', id)
    // The new values come after the stored ones and win. An absent note therefore removes the old
    // one, once withoutAbsent drops the empty field; createdAt keeps the time of the first save.
    const noted = { ...stored, id, currency, rate, base, on, note: cleanText(note) }
    const createdAt = stored?.createdAt ?? isoTime()
    await together((writes) => batchPut(writes, 'pfRates', withoutAbsent({ ...noted, createdAt })))
    return id
  })
}

export function deletePfRate(id: RecordId): Promise<void> {
  return inPersonalSpace(() => together((writes) => batchDelete(writes, 'pfRates', id)))
}

/** What the patch leaves out stays. */
export function savePersonalSettings(patch: PersonalSettings): Promise<void> {
  return inPersonalSpace(async () => {
    const { home, currencies } = patch
    if (home && !isPfCurrency(home)) throw new LedgerRefusal(CHOOSE_A_CURRENCY)
    // Unknown codes are left out silently, whereas an unknown home is refused. Without a list this
    // is undefined and adds nothing to the patch; an empty list is saved as empty.
    const known = currencies && { currencies: [...new Set(currencies.filter(isPfCurrency))] }
    await saveSettings({ personal: { ...patch, ...known } })
  })
}
