/** An account of the personal space as its form holds it, and what becomes of it when it is saved. */
import type { PfAccountInput } from '@/books/personal/accounts'
import type { PersonalAccount, PfAccountKind, PfCustody } from '@/core/personal/accounts'
import type { PfIconId } from '@/core/personal/icons'
import { pfDecimals, pfField } from '@/core/personal/moneyText'
import { newId, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { parseFilled } from '@/core/values/money'

export type AccountForm = {
  /** Made with the form, so that a second press opens no second account. */
  readonly id: RecordId
  readonly name: string
  readonly kind: PfAccountKind
  readonly currency: string
  /** As typed. */
  readonly opening: string
  readonly openingOn?: IsoDay
  readonly excluded: boolean
  readonly note: string
  /** Absent while the picture follows from the kind. */
  readonly icon?: PfIconId | string
  readonly isCustody: boolean
  readonly side: PfCustody['side']
  readonly person: string
}

/** What the page that leads here asks of a new account. */
export type AccountStart = { readonly custody?: string; readonly side?: string }

export function accountFormOf(
  saved: PersonalAccount | undefined,
  home: string,
  { custody, side }: AccountStart = {},
): AccountForm {
  const currency = saved?.currency ?? home
  return {
    id: saved?.id ?? newId(),
    name: saved?.name ?? '',
    kind: saved?.kind ?? 'cash',
    currency,
    opening: pfField(saved?.opening, currency),
    openingOn: saved?.openingOn,
    excluded: saved?.excluded ?? false,
    note: saved?.note ?? '',
    icon: saved?.icon,
    isCustody: saved ? saved.custody !== undefined : custody === '1',
    side: saved?.custody?.side ?? (side === 'given' ? 'given' : 'held'),
    person: saved?.custody?.person ?? '',
  }
}

export function isWhole({ name, isCustody, person }: AccountForm): boolean {
  return name.trim() !== '' && (!isCustody || person.trim() !== '')
}

/** An opening balance that nobody touched stays as it is stored: the field could not say that it is below zero. */
export function accountInputOf(form: AccountForm, saved?: PersonalAccount): PfAccountInput {
  const { id, name, kind, currency, opening, openingOn, excluded, note, icon = null } = form
  return {
    id,
    name,
    kind,
    currency,
    opening: parseFilled(opening, pfDecimals(currency), opening ? saved?.opening : undefined),
    openingOn,
    excluded,
    note,
    icon,
    custody: form.isCustody ? { person: form.person.trim(), side: form.side } : null,
  }
}
