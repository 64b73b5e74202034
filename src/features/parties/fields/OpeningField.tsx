import { OPENING_SIDES, openingSide } from '@/core/parties/openingSide'
import type { PartyKind } from '@/core/parties/partyEntry'
import { useSetting } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'

/** What a new party's form holds of his previous balance. */
export type TypedOpening = { readonly value: string; readonly onChange: (text: string) => void }

type OpeningFieldProps = TypedOpening & { party: PartyKind; hint: (side: string) => string }

/** What stood on the account of a new customer or supplier before the books. */
export function OpeningField({ party, hint, value, onChange }: OpeningFieldProps) {
  const symbol = useSetting('currencySymbol')
  const { figure, sign, word, type, choose } = openingSide(party, value, onChange)
  return (
    <>
      <Field label={`الرصيد السابق (${symbol})`} hint={hint(word)}>
        <NumericInput signed placeholder="0" value={figure} onChangeText={type} />
      </Field>
      <Segmented options={OPENING_SIDES[party]} value={sign} onChange={choose} />
    </>
  )
}
