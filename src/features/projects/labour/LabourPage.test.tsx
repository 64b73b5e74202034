/*
 * Renders the labour page against a seeded contracting business and checks what lands in the
 * store, not only what is on the screen. The seed is rebuilt before each test: one man marked at
 * the school today, a stopped man marked at the villa today, and one unpaid day at the villa from
 * the week before. The tests then tick, retype wages and pay through accessible roles and labels,
 * and read back the labour day rows and the expenses. Writes finish after the press returns, so
 * stored results are awaited with waitFor.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aShift } from '@/core/money/testing/fixtures'
import { aLabourDay, aProject } from '@/core/projects/testing/fixtures'
import { addDays, isoDay, startOfWeek } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { LabourPage } from './LabourPage'

/**
 * Fixed once when the module loads, so that the seeded days and the ids looked up later agree.
 */
const TODAY = isoDay()

/**
 * Wages are whole numbers in the smallest unit: 50_000 is what a user types as 50, just as 65.5 is
 * stored as 65_500 below.
 */
const worker = (id: string, name: string, active = true) => ({ id, name, dailyWage: 50_000, active })

/**
 * A labour day's id is its date and the worker's id, so a worker has one mark a day across all
 * projects.
 */
const markOf = (id: string) => storedRow('labourDays', `${TODAY}_${id}`)

/**
 * Matches only the start of the accessible name, because a row may add more text after the
 * worker's name.
 */
const press = (role: 'button' | 'checkbox', name: string) =>
  fireEventAsync.press(screen.getByRole(role, { name: new RegExp(`^${name}`) }))

async function typeRate(name: string, rate: string) {
  const box = screen.getByLabelText(`يومية ${name}`)
  await fireEventAsync.changeText(box, rate)
  await fireEventAsync(box, 'blur')
}

beforeEach(() =>
  openTestBusiness({
    settings: { businessType: 'contracting' },
    projects: [aProject({ id: 'villa', name: 'الفيلا' }), aProject({ id: 'school', name: 'المدرسة' })],
    workers: [
      worker('ali', 'علي'),
      worker('omar', 'عمر'),
      worker('faraj', 'فرج', false),
      worker('saad', 'سعد', false),
    ],
    labourDays: [
      aLabourDay({ workerId: 'omar', workerName: 'عمر', projectId: 'school', date: TODAY, note: 'ليلًا' }),
      aLabourDay({ workerId: 'faraj', workerName: 'فرج', projectId: 'villa', date: TODAY }),
      aLabourDay({
        workerId: 'ali',
        projectId: 'villa',
        date: addDays(startOfWeek(TODAY), -1),
        rate: 45_000,
      }),
    ],
  }),
)

it('brings a man over from another project at the wage in his box, which then changes his day', async () => {
  await renderAsync(<LabourPage projectId="villa" />)
  expect(screen.getByText('اليوم في المدرسة')).toBeTruthy()
  // A wage typed before the tick stays in the box. The stored mark keeps its project and its
  // 50_000 until he is ticked here.
  await typeRate('عمر', '٧٠')
  expect(markOf('omar')).toMatchObject({ projectId: 'school', rate: 50_000 })

  await press('checkbox', 'عمر')
  await waitFor(() =>
    expect(markOf('omar')).toMatchObject({ projectId: 'villa', rate: 70_000, note: 'ليلًا' }),
  )
  await typeRate('عمر', '65.5')
  await waitFor(() => expect(markOf('omar')?.rate).toBe(65_500))

  // Unticking deletes the row, and ticking again must bring back 65_500 rather than his usual
  // 50_000.
  await press('checkbox', 'عمر')
  await waitFor(() => expect(markOf('omar')).toBeUndefined())
  await press('checkbox', 'عمر')
  await waitFor(() => expect(markOf('omar')?.rate).toBe(65_500))

  // No blur is sent here. The change of day itself must save the typed 80, and onto the day it was
  // typed for, since markOf still reads today's row.
  await fireEventAsync.changeText(screen.getByLabelText('يومية عمر'), '80')
  await press('button', 'اليوم السابق')
  await waitFor(() => expect(markOf('omar')?.rate).toBe(80_000))
})

it('lists a man who has stopped only on a day that he worked, and pays an earlier week by itself', async () => {
  await renderAsync(<LabourPage projectId="villa" />)
  expect(screen.getByRole('checkbox', { name: /^فرج/ })).toBeTruthy()
  expect(screen.queryByRole('checkbox', { name: /^سعد/ })).toBeNull()

  // One button is for this week and one for the earlier week, which is drawn below it. The man
  // marked at the school has no row on the villa's page.
  const buttons = screen.getAllByRole('button', { name: 'ادفع' })
  expect(buttons).toHaveLength(2)
  await fireEventAsync.press(buttons[1] as (typeof buttons)[number])
  await waitFor(() => expect(getData().expenses).toMatchObject([{ amount: 45_000, projectId: 'villa' }]))
  expect(screen.queryByText('لم تُدفع من أسابيع سابقة')).toBeNull()
})

it('takes one wage from the cashier’s drawer that is switched on, and not the next', async () => {
  await seed({ shifts: [aShift({ openedBy: 'khaled', openedByName: 'خالد' })] })
  await renderAsync(<LabourPage projectId="villa" />)
  // A function rather than a value, so that the switch is looked up afresh after the payment has
  // redrawn the page.
  const drawer = () => screen.getByRole('switch', { name: 'من درج خالد' })
  await fireEventAsync.press(drawer())
  await fireEventAsync.press(screen.getAllByRole('button', { name: 'ادفع' })[0] as ReturnType<typeof drawer>)
  await waitFor(() => expect(getData().expenses).toMatchObject([{ drawerOf: 'khaled' }]))
  expect(drawer()).not.toBeChecked()
})

it('lets a cashier mark, but neither pay nor hire', async () => {
  // The role has to be set before rendering. A cashier may mark, but lacks what paying and hiring
  // ask for.
  await continueAs('cashier')
  await renderAsync(<LabourPage projectId="villa" />)
  await press('checkbox', 'علي')
  await waitFor(() => expect(markOf('ali')?.projectId).toBe('villa'))
  expect(screen.queryByRole('button', { name: /ادفع|عامل جديد|عدّل/ })).toBeNull()
})
