/*
 * Keeps the texts of a style's form and saves them. The form is filled once by `fieldsOf`; `save`
 * checks the texts, turns them into input, asks about a price that would otherwise change nothing,
 * then writes and leaves.
 */
import { useState } from 'react'

import { saveStyle } from '@/books/catalogue/styles/saveStyle'
import { styleCells } from '@/core/catalogue/styleStock'
import type { ProductStyle } from '@/core/catalogue/styles'
import type { RecordId } from '@/core/records/record'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { isAlike } from '@/store/views/likeness'
import { useProducts } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { fieldsOf, fieldsProblem, inputOf, type StyleFields, typedForNone } from './styleForm'

/** A style as it is typed, and its saving. Without an `opened` one it is new. */
export function useStyleForm(opened: ProductStyle | undefined, onSaved: (id: RecordId) => void) {
  const decimals = useSetting('decimals')
  const written = useMoneyText()
  const { seeCost } = useCapabilities()
  // Read once, so that a product changed elsewhere while the form is open doesn't shift what the
  // texts are compared with.
  const [first] = useState(() => (opened ? styleCells(opened, useProducts.read())[0]?.product : undefined))
  const setting = { first, decimals, seeCost }
  const [opening] = useState(() => fieldsOf(opened, setting))
  const [fields, setFields] = useState(opening)
  const change = (changed: Partial<StyleFields>) => setFields((before) => ({ ...before, ...changed }))
  // The same for a second press, which makes no second style.
  const givenId = useKeptForm(`style ${opened?.id}`, fields, opening, change)
  const leave = useLeaveQuestion(!isAlike(fields, opening, 1))
  const { isBusy, error, setError, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر حفظ الصنف. حاول مجددًا.'),
  )
  const forNone = opened && typedForNone(opened, fields, setting)

  const save = () =>
    submit(async () => {
      const problem = fieldsProblem(fields)
      if (problem) return setError(problem)
      const input = inputOf(fields, setting)
      // Asked only where no size or colour is new and the price differs from that of `first`. A
      // "no" still saves the rest; closing the question ends the save with nothing written.
      const priceAll = forNone?.price ? await askForAll(written(input.price)) : input.priceAll
      if (priceAll === 'back') return
      // `priceAll` stands after the spread so that his answer replaces the one in `input`.
      const { id } = await saveStyle({
        ...input,
        priceAll,
        ...(opened ? { id: opened.id, opened } : { givenId }),
      })
      leave(() => onSaved(id))
    })

  return { fields, change, seeCost, isCostForNone: forNone?.cost, isBusy, error, save }
}

/** Whether the new price is that of the sizes and colours there are, which would keep theirs. */
function askForAll(price: string): Promise<boolean | 'back'> {
  return new Promise((answer) =>
    showAlert({
      title: `السعر ${price} لكل المقاسات والألوان؟`,
      message: 'لم تضف مقاسًا ولا لونًا جديدًا. إن لم تطبّقه، بقيت الأسعار كما هي.',
      buttons: [
        { text: 'لا', style: 'cancel', onPress: () => answer(false) },
        { text: 'نعم، طبّق السعر', onPress: () => answer(true) },
      ],
      // A promise settles once, so a dismissal reported after a button was pressed changes
      // nothing.
      onDismiss: () => answer('back'),
    }),
  )
}
