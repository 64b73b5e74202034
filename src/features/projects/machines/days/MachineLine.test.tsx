/*
 * Renders one machine's line over a test business and checks which equipment days are stored after
 * typing hours, unticking and ticking again, or emptying the price.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native'

import { aMachine, anEquipmentDay } from '@/core/projects/testing/fixtures'
import type { IsoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { MachineLine } from './MachineLine'

const machine = aMachine({ hourlyRate: 10_000 })
const date = '2024-05-07'

/**
 * The stored mark is read anew at each call, so a rerender hands the line what the last write
 * left. The key is the day: another day replaces the line instead of updating it.
 */
const line = (mark = getData().equipmentDays?.[0], day: IsoDay = date) => (
  <MachineLine
    key={day}
    machine={machine}
    projectId="project-1"
    day={day}
    mark={mark}
    elsewhere={undefined}
    service={undefined}
    mayMark
  />
)

it('writes the hours that were typed when another day takes the place of theirs', async () => {
  await openTestBusiness({ equipment: [machine] })
  render(line())
  fireEvent.changeText(screen.getByLabelText('ساعات حفارة'), '٨')
  // No blur comes first. The old line goes away with the hours just typed, and they must land on
  // its own day.
  screen.rerender(line(undefined, '2024-05-08'))
  // 8 hours × 10_000 an hour = 80_000.
  await waitFor(() => expect(getData().equipmentDays).toMatchObject([{ date, hours: 8, rate: 80_000 }]))
})

it('gives a machine that was unticked by mistake its hours back', async () => {
  const marked = anEquipmentDay({ rate: 70_000, hours: 7, hourlyRate: 10_000, meter: 900 })
  await openTestBusiness({ equipment: [machine], equipmentDays: [marked] })
  render(line())
  fireEvent.press(screen.getByRole('checkbox'))
  await waitFor(() => expect(getData().equipmentDays).toEqual([]))
  screen.rerender(line())
  fireEvent.press(screen.getByRole('checkbox'))
  await waitFor(() => expect(getData().equipmentDays).toMatchObject([{ ...marked }]))
})

it('keeps the price where its field was emptied', async () => {
  await openTestBusiness({ equipment: [machine], equipmentDays: [anEquipmentDay({ rate: 250_000 })] })
  render(line())
  const price = screen.getByLabelText('سعر يوم حفارة')
  fireEvent.changeText(price, '')
  fireEvent(price, 'blur')
  // The field shows 250 for a stored rate of 250_000.
  expect(price.props.value).toBe('250')
  expect(getData().equipmentDays).toMatchObject([{ rate: 250_000 }])
})
