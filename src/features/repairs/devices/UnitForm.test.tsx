import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { editUnit } from '@/books/stock/serialUnits'
import { aSerialUnit } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { UnitForm } from './UnitForm'

it('leaves a number as another phone has corrected it while only a note was typed', async () => {
  const unit = aSerialUnit({ serial: 'SN1001', serial2: 'SN1002' })
  await openTestBusiness({ serialUnits: [unit] })
  await renderAsync(<UnitForm unit={unit} onDone={() => undefined} />)
  await editUnit(unit.id, { serial: 'SN2001', serial2: '' })
  await fireEventAsync.changeText(screen.getByPlaceholderText(/^مثال: مستعمل/), 'مستعمل')
  await fireEventAsync.press(screen.getByRole('button', { name: 'احفظ' }))
  await writesAnswered()
  expect(getData().serialUnits).toMatchObject([{ serial: 'SN2001', note: 'مستعمل' }])
  expect(getData().serialUnits?.[0]).not.toHaveProperty('serial2')
})
