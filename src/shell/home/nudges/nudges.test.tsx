/*
 * Checks the slot with plain text cards, and the hooks for due expenses and machines against a
 * test business. The slot tests rerender with changed lists, because its rules concern what
 * happens between renders. The hook tests put a nudge off, seed something new and then switch to
 * the cashier, who must not see it.
 */
import { act, fireEvent, render, renderHook, screen } from '@testing-library/react-native'

import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { aMachine } from '@/core/projects/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { kv } from '@/platform/device/kv'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { Text } from '@/ui/text/Text'
import { NudgeSlot } from './NudgeSlot'
import { useDueNudge } from './useDueNudge'
import { useServiceNudge } from './useServiceNudge'

/**
 * The keys double as the text of the cards, so an assertion on the text tells which key is on
 * show.
 */
const slotOf = (...keys: string[]) => (
  <NudgeSlot nudges={keys.map((key) => ({ key, card: <Text>{key}</Text> }))} />
)

describe('the slot', () => {
  it('keeps its card when a more urgent one appears, and shows the first when its own goes', () => {
    render(slotOf('type'))
    // The pager holds the only button here, so with a single card there must be none.
    expect(screen.queryByRole('button')).toBeNull()

    screen.rerender(slotOf('update', 'due', 'type'))
    expect(screen.getByText(/type/)).toBeTruthy()

    screen.rerender(slotOf('update', 'due'))
    // The selected "type" has gone from the list, so the slot falls back to its first entry.
    expect(screen.getByText(/update/)).toBeTruthy()
  })

  it('brings an alarm to the front when it turns up, and lets the user go on from it', () => {
    const alarm = { key: 'down', isAlarm: true, card: <Text>down</Text> }
    const due = { key: 'due', card: <Text>due</Text> }
    render(<NudgeSlot nudges={[due]} />)
    screen.rerender(<NudgeSlot nudges={[alarm, due]} />)
    expect(screen.getByText(/down/)).toBeTruthy()
    fireEvent.press(screen.getByLabelText('التالي، 1 من 2'))
    // The alarm is a new object with the same key. It must not count as a new alarm, or it would
    // pull the user back from the card he went on to.
    screen.rerender(<NudgeSlot nudges={[{ ...alarm }, due]} />)
    expect(screen.getByText(/due/)).toBeTruthy()
  })

  it('goes from the last card round to the first', () => {
    render(slotOf('due', 'type'))
    fireEvent.press(screen.getByLabelText('التالي، 1 من 2'))
    fireEvent.press(screen.getByLabelText('التالي، 2 من 2'))
    expect(screen.getByText(/due/)).toBeTruthy()
  })
})

describe('the nudge about due expenses', () => {
  // A weekly schedule that starts today has its first run due today, whatever day the test runs.
  const dueToday = (id: string, name: string) =>
    anExpenseSchedule({ id, name, every: 'week', startsOn: isoDay() })

  it('stays away once put off, until another expense falls due', async () => {
    const { shop } = await openTestBusiness({ expenseSchedules: [dueToday('rent', 'إيجار')] })
    // Unreadable stored text has to count as nothing put off, so the nudge still appears.
    kv.set(`sabrel.dueNudge.seen.${shop}`, '{broken')
    const { result } = renderHook(useDueNudge)
    expect(result.current?.names).toEqual(['إيجار'])

    act(() => result.current?.later())
    expect(result.current).toBeUndefined()

    await act(() => seed({ expenseSchedules: [dueToday('power', 'كهرباء')] }))
    // Both names return, the one put off included. Sorting keeps the order of the schedules out of
    // the test.
    expect([...(result.current?.names ?? [])].sort()).toEqual(['إيجار', 'كهرباء'])

    await act(() => continueAs('cashier'))
    expect(result.current).toBeUndefined()
  })
})

describe('the nudge about machines', () => {
  const dueIn = (days: number, id = 'digger') => aMachine({ id, serviceDueOn: addDays(isoDay(), days) })

  it('brings all of them back once one that was put off falls due', async () => {
    const contractor = { businessType: 'contracting' } as const
    // One service is three days ahead and one is a day late; both raise an alert and are put off
    // together.
    await openTestBusiness({ settings: contractor, equipment: [dueIn(3), dueIn(-1, 'mixer')] })
    const { result } = renderHook(useServiceNudge)
    act(() => result.current?.later())
    expect(result.current).toBeUndefined()

    // The digger keeps its id but moves from near to due, which must count as news and bring the
    // mixer back with it.
    await act(() => seed({ equipment: [dueIn(0)] }))
    expect(result.current?.alerts.map(({ equipmentId }) => equipmentId).sort()).toEqual(['digger', 'mixer'])

    await act(() => continueAs('cashier'))
    expect(result.current).toBeUndefined()
  })

  it('stays away where machines are not followed', async () => {
    // The machine is due today, so only the type of business can keep the nudge away.
    await openTestBusiness({ settings: { businessType: 'retail' }, equipment: [dueIn(0)] })
    expect(renderHook(useServiceNudge).result.current).toBeUndefined()
  })
})
