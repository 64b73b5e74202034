/*
 * Renders the pickers, works them through the roles and names that a screen reader meets, and
 * checks what their callbacks receive. The clock stands still at one day for all the tests, and
 * the dates they expect are reckoned from it. The last group calls for no callback: it reads the
 * flow scope around a field and counts its entries.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native'

import { entriesOf, type FlowScopeRecord } from '@/ui/flow/entries'
import { FlowScope, useFlowScope } from '@/ui/flow/FlowScope'
import { DayField } from './DayField'
import { DayPicker } from './DayPicker'
import { MultiPickSheet } from './MultiPickSheet'
import { Picker } from './Picker'

// Months count from 0 here, so this is noon on 15 January 2026, local time.
jest.useFakeTimers({ now: new Date(2026, 0, 15, 12) })

const button = (name: string) => screen.getByRole('button', { name })

describe('Picker', () => {
  const CITIES = ['أجدابيا', 'طرابلس', 'بنغازي', 'مصراتة', 'سبها', 'طبرق', 'زليتن', 'غريان', 'سرت']

  function openPicker(count: number, value = '') {
    const onChange = jest.fn()
    const options = CITIES.slice(0, count).map((city) => ({
      value: city,
      label: city,
      detail: city === 'سبها' ? 'الجنوب' : undefined,
    }))
    render(<Picker label="المدينة" value={value} options={options} onChange={onChange} />)
    // The field is named by its label and the text it shows. An empty value matches no option, so
    // the default placeholder stands in the name.
    fireEvent.press(button(`المدينة: ${value || 'اختر'}`))
    return onChange
  }

  it('lists eight options without a search, and reports a tap on the chosen one too', () => {
    const onChange = openPicker(8, 'طبرق')
    expect(screen.queryByPlaceholderText('ابحث')).toBeNull()
    fireEvent.press(screen.getByRole('button', { name: 'طبرق', selected: true }))
    expect(onChange).toHaveBeenCalledWith('طبرق')
  })

  // Submitting chooses only when a single option is left: the letter of the third case is in both
  // the second and the sixth city, so nothing is reported.
  it.each([
    { search: 'اجدابيا', why: 'one label, spelt otherwise', chosen: [['أجدابيا']] },
    { search: 'جنوب', why: 'one detail', chosen: [['سبها']] },
    { search: 'ط', why: 'two options', chosen: [] },
    { search: 'تونس', why: 'nothing', chosen: [] },
  ])('submits a search that finds $why', ({ search, chosen }) => {
    const onChange = openPicker(9)
    fireEvent.changeText(screen.getByPlaceholderText('ابحث'), search)
    fireEvent(screen.getByPlaceholderText('ابحث'), 'submitEditing')
    // Comparing the whole list of calls also proves that no second choice was reported.
    expect(onChange.mock.calls).toEqual(chosen)
  })
})

describe('MultiPickSheet', () => {
  function openSheet(count: number) {
    const onSave = jest.fn(async () => {})
    const options = Array.from({ length: count }, (_, place) => ({
      value: `${place}`,
      label: `زبون ${place}`,
    }))
    // The count is part of the button's name, so finding the button by name also checks how many
    // are ticked.
    const confirm = (ticked: number) => (ticked > 0 ? `أضف ${ticked}` : 'اختر')
    const words = { title: 'زبائن', empty: 'كلهم هنا', confirm }
    render(<MultiPickSheet {...words} options={options} onSave={onSave} onClose={() => {}} />)
    return onSave
  }
  const tick = (name: string) => fireEvent.press(screen.getByRole('checkbox', { name }))

  it('keeps the order of the ticks, also of those that a search hides', async () => {
    const onSave = openSheet(9)
    expect(button('اختر')).toBeDisabled()
    // Ticks 5, 2 and 7. The second press on 5, found by a search with spaces around it, takes its
    // tick away, which leaves 2 and 7 in that order. The last search hides both, yet they are
    // still counted and saved.
    for (const name of ['زبون 5', 'زبون 2', 'زبون 7']) tick(name)
    fireEvent.changeText(screen.getByPlaceholderText('ابحث'), ' 5 ')
    tick('زبون 5')
    fireEvent.changeText(screen.getByPlaceholderText('ابحث'), 'تونس')
    expect(screen.getByText('لا توجد نتائج')).toBeTruthy()
    fireEvent.press(button('أضف 2'))
    await waitFor(() => expect(onSave).toHaveBeenCalledWith(['2', '7']))
  })

  it('lists eight without a search, and says why there is nothing', () => {
    openSheet(8)
    expect(screen.queryByPlaceholderText('ابحث')).toBeNull()
    // Without this the first sheet would stay mounted beside the second.
    screen.unmount()
    openSheet(0)
    expect(screen.getByText('كلهم هنا')).toBeTruthy()
  })
})

describe('DayPicker', () => {
  const picker = (props: Partial<Parameters<typeof DayPicker>[0]>) => (
    <DayPicker visible value="2026-01-10" onPick={() => {}} onClose={() => {}} {...props} />
  )

  it.each([
    { future: false, picked: ['2026-01-14', '2026-01-15'] },
    { future: true, picked: ['2026-01-14', '2026-01-15', '2026-01-16'] },
  ])('offers tomorrow only with a future: $future', ({ future, picked }) => {
    const onPick = jest.fn()
    render(picker({ future, onPick }))
    // Each button must exist in both cases, or the lookup throws. A press on a disabled one calls
    // nothing, so tomorrow is missing from the list without a future.
    for (const name of ['أمس', '15 يناير 2026', '16 يناير 2026']) fireEvent.press(button(name))
    expect(onPick.mock.calls.flat()).toEqual(picked)
  })

  it('turns back over the new year, and opens on the month of its value again', () => {
    render(picker({}))
    fireEvent.press(button('الشهر السابق'))
    expect(button('31 ديسمبر 2025')).toBeEnabled()
    fireEvent.press(button('السنة السابقة'))
    expect(button('31 ديسمبر 2024')).toBeEnabled()

    // The picker stays mounted while hidden, so the month it was turned to must not outlive the
    // closing.
    screen.rerender(picker({ visible: false }))
    screen.rerender(picker({}))
    expect(button('10 يناير 2026')).toBeSelected()
  })

  it.each([
    { days: 'ahead', future: true, month: 'ديسمبر 2028', day: '31 ديسمبر 2028' },
    { days: 'past', future: false, month: 'فبراير 2024', day: '29 فبراير 2024' },
  ])('is two taps away from the days of any month of three years $days', ({ future, month, day }) => {
    render(picker({ future }))
    fireEvent.press(button('اختر الشهر، المعروض يناير 2026'))
    // February lies wholly after the faked today.
    if (!future) expect(button('فبراير 2026')).toBeDisabled()
    fireEvent.press(button(month))
    expect(button(day)).toBeEnabled()
  })
})

/**
 * Hands out the scope that surrounds it while it renders, so it must stand inside the same
 * FlowScope as the field.
 */
function Scope({ onScope }: { onScope: (scope: FlowScopeRecord | undefined) => void }) {
  onScope(useFlowScope())
  return null
}

describe('DayField', () => {
  // Only a field that is empty, cannot be cleared and takes part in the flow is a stop. Each later
  // case changes one of these, as its props are spread last and override the defaults.
  it.each([
    { day: 'that is still missing', props: {}, stops: 1 },
    { day: 'that is there', props: { value: '2026-01-10' }, stops: 0 },
    { day: 'that may be left open', props: { onClear: () => {} }, stops: 0 },
    { day: 'outside the walk', props: { flow: false }, stops: 0 },
  ])('is $stops stop of the "next" key for a day $day', ({ props, stops }) => {
    let scope: FlowScopeRecord | undefined
    const keep = (found: typeof scope) => {
      scope = found
    }
    render(
      <FlowScope>
        <DayField label="الاستحقاق" value={undefined} onChange={() => {}} {...props} />
        <Scope onScope={keep} />
      </FlowScope>,
    )
    expect(entriesOf(scope)).toHaveLength(stops)
  })
})
