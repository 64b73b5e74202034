/*
 * Renders UnitForm against a test business and checks two things: that saving writes only the
 * fields that were typed, and that the warning about a sold device follows the unit shown. The
 * first test reads the stored units afterwards, the second reads the screen.
 */
import { act, fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { editUnit } from '@/books/stock/serialUnits'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { soldUnitOf } from '@/core/stock/serials'
import { aSerialUnit } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { UnitForm } from './UnitForm'

it('leaves a number as another phone has corrected it while only a note was typed', async () => {
  const unit = aSerialUnit({ serial: 'SN1001', serial2: 'SN1002' })
  await openTestBusiness({ serialUnits: [unit] })
  await renderAsync(<UnitForm unit={unit} onDone={() => undefined} />)
  // The store changes after the form was drawn, so the form still holds the old unit with SN1001
  // and SN1002.
  await act(() => editUnit(unit.id, { serial: 'SN2001', serial2: '' }))
  await fireEventAsync.changeText(screen.getByPlaceholderText(/^مثال: مستعمل/), 'مستعمل')
  await fireEventAsync.press(screen.getByRole('button', { name: 'احفظ' }))
  await writesAnswered()
  expect(getData().serialUnits).toMatchObject([{ serial: 'SN2001', note: 'مستعمل' }])
  // The second number was cleared by the other edit; saving the whole form would have brought
  // SN1002 back.
  expect(getData().serialUnits?.[0]).not.toHaveProperty('serial2')
})

it('says of a device that was sold on which invoice its number changes too', async () => {
  const [sold, other] = [
    aSerialUnit({ id: 'sold', serial: 'SN1001' }),
    aSerialUnit({ id: 'other', serial: 'SN1002' }),
  ]
  const items = [anInvoiceLine({ units: [soldUnitOf(sold)] })]
  await openTestBusiness({ serialUnits: [sold, other], invoices: [anInvoice({ number: '77', items })] })
  const { rerenderAsync } = await renderAsync(<UnitForm unit={sold} onDone={() => undefined} />)
  const warning = () => screen.queryByText('هذا الجهاز مباع في فاتورة رقم 77، فيتغيّر رقمه فيها أيضًا.')
  expect(warning()).toBeOnTheScreen()
  // The same form is redrawn for a device on no invoice, so the warning must go.
  await rerenderAsync(<UnitForm unit={other} onDone={() => undefined} />)
  expect(warning()).toBeNull()
})
