import { useMemo, useState } from 'react'

import { receiveSizeRun } from '@/books/catalogue/styles/receiveSizeRun'
import type { Product } from '@/core/catalogue/product'
import { styleCells } from '@/core/catalogue/styleStock'
import type { ProductStyle } from '@/core/catalogue/styles'
import { pickBankAccount } from '@/core/money/paymentMethods'
import { NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { lineTotal, parseMoney } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { type Quantities, spreadOver } from './sizeRunForm'

const blankForm = () => ({
  // Made with the form, so that a second press receives nothing more.
  givenId: newId(),
  quantities: {} as Quantities,
  pieces: '',
  price: '',
  supplierId: '',
  paidNow: true,
  method: 'cash',
  bankAccountId: undefined as RecordId | undefined,
  date: isoDay(),
})

/** A delivery by sizes as it is typed, what it comes to, and its saving. */
export function useSizeRun(list: readonly ProductStyle[], products: readonly Product[], openedFor = '') {
  const decimals = useSetting('decimals')
  const bankAccounts = useSetting('bankAccounts')
  const [styleId, setStyleId] = useState(openedFor)
  const [form, setForm] = useState(blankForm)
  const change = (changed: Partial<typeof form>) => setForm((before) => ({ ...before, ...changed }))
  const { isBusy, error, setError, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر تسجيل الوارد. حاول مجددًا.'),
  )

  const style = list.find(({ id }) => id === styleId)
  const cells = useMemo(() => (style ? styleCells(style, products) : NO_ROWS), [style, products])
  const lastCost = cells[0]?.product.costPrice || undefined
  const isPriced = /\d/.test(form.price)
  const unitCost = isPriced ? parseMoney(form.price, decimals) : (lastCost ?? 0)
  const received = cells.map(({ productId }) => ({ productId, qty: parseQty(form.quantities[productId]) }))
  const total = sumOf(received, ({ qty }) => lineTotal(unitCost, qty, decimals))
  const leave = useLeaveQuestion(isPriced || Object.values(form.quantities).some(Boolean))

  const save = () =>
    submit(async () => {
      if (!style) return setError('اختر الصنف.')
      if (!isPriced && !lastCost) return setError('اكتب سعر القطعة.')
      const { givenId, date, supplierId, paidNow, method } = form
      await receiveSizeRun({
        givenId,
        styleId: style.id,
        cells: received,
        unitCost,
        date,
        ...(supplierId && { supplierId, paid: paidNow ? total : 0 }),
        method,
        bankAccountId: pickBankAccount(method, form.bankAccountId, bankAccounts, 'out'),
      })
      leave(goBack)
    })

  return {
    form,
    change,
    style,
    cells,
    lastCost,
    pieces: sumOf(received, ({ qty }) => qty),
    total,
    chooseStyle(id: RecordId) {
      setStyleId(id)
      change({ quantities: {} })
    },
    spread: () => style && change({ quantities: spreadOver(parseQty(form.pieces), style, cells) }),
    isBusy,
    error,
    save,
  }
}
