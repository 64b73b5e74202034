/*
 * Runs the diary page against a test business with two projects, and checks what ends up in the
 * store after typing and saving. The setup gives the first project two labour days that share one
 * wage expense, and no diary entry. Passing `date` to the page opens the editor at once, so the
 * tests type without pressing a card first. A save counts as done when the save button has gone,
 * since the editor closes only after the entry is written.
 */
import { act, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { aDiaryEntry, aLabourDay, aProject } from '@/core/projects/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { createCell } from '@/store/base/cell'
import { storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { keepDraft } from '@/store/writes/drafts'
import { SiteDiary } from './SiteDiary'

const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))

const date = '2024-05-07'

// Both labour days point at the expense `wage`, so its amount belongs to the labour and must not
// be told again as an expense.
beforeEach(() =>
  openTestBusiness({
    projects: [aProject({ id: 'villa' }), aProject({ id: 'school' })],
    labourDays: ['علي', 'عمر'].map((workerName, at) =>
      aLabourDay({ workerId: `${at}`, workerName, projectId: 'villa', date, expenseId: 'wage' }),
    ),
    expenses: [anExpense({ id: 'wage', projectId: 'villa', amount: 100_000 })],
  }),
)

it('lists a day on which nobody wrote, and starts its diary with as many workers as were marked', async () => {
  await renderAsync(<SiteDiary projectId="villa" date={date} />)
  // 100_000 is in the smallest money unit, a thousandth here, so it reads as 100.
  expect(screen.getByText('علي، عمر · 100 د.ل')).toBeTruthy()
  expect(screen.getByText('لم تُكتب يومية لهذا اليوم.')).toBeTruthy()
  // The wages are told by the workers.
  expect(screen.queryByText('المصروفات')).toBeNull()
  // Two labour days on this date and no entry yet give the starting figure 2.
  expect(screen.getByLabelText('عدد العمال في الموقع').props.value).toBe('2')

  // Typing first makes the move to the previous day ask. Answering without a button stays on this
  // day, which the save below proves by storing the text under the first date.
  await fireEventAsync.changeText(screen.getByLabelText('الأعمال المنجزة اليوم'), 'صب السقف')
  await press('اليوم السابق')
  const [question] = openAlerts()
  expect(question?.title).toBe('الخروج دون حفظ؟')
  await act(async () => question?.answer())
  await press('احفظ اليومية')
  await waitFor(() => expect(screen.queryByText('احفظ اليومية')).toBeNull())
  expect(storedRow('siteDiary', `${date}_villa`)).toMatchObject({ workers: 2, workDone: 'صب السقف' })
})

it('keeps the word for the weather that this version does not offer', async () => {
  await seed({ siteDiary: [aDiaryEntry({ projectId: 'villa', date, weather: 'ضباب' })] })
  await renderAsync(<SiteDiary projectId="villa" date={date} />)
  expect(screen.getByRole('button', { name: /^الطقس.*ضباب/ })).toBeTruthy()
})

it('keeps what the office wrote of the day while it was open here', async () => {
  await renderAsync(<SiteDiary projectId="villa" date={date} />)
  await fireEventAsync.changeText(screen.getByLabelText('الأعمال المنجزة اليوم'), 'صب السقف')
  // The entry arrives after the form was opened. Saving reads the day again and lays only the
  // typed fields over it, so the notes survive beside the typed work.
  await act(() => seed({ siteDiary: [aDiaryEntry({ projectId: 'villa', date, notes: 'تأخر الحديد' })] }))
  await press('احفظ اليومية')
  await waitFor(() => expect(screen.queryByText('احفظ اليومية')).toBeNull())
  expect(storedRow('siteDiary', `${date}_villa`)).toMatchObject({
    workDone: 'صب السقف',
    notes: 'تأخر الحديد',
  })
})

it('gives back what was being typed when the app was killed', async () => {
  const typed = { workDone: 'صب السقف', materials: [{ key: 1, name: 'رمل', qty: '2', unit: 'م³' }] }
  // `place` must equal the one the form builds from day and project, or the draft is not offered
  // back.
  const left = createCell({ place: `diary ${date}_villa`, typed })
  const keeping = keepDraft({ name: 'form', shape: 1 }, 'left', left)
  left.set(left.get())
  keeping.stop()
  await renderAsync(<SiteDiary projectId="villa" date={date} />)
  await waitFor(() => expect(openAlerts()).toHaveLength(1))
  const [question] = openAlerts()
  // The first button takes the draft up again; the quantity typed as '2' is then stored as the
  // number 2.
  await act(async () => question?.answer(question.buttons[0]))
  await press('احفظ اليومية')
  await waitFor(() => expect(screen.queryByText('احفظ اليومية')).toBeNull())
  expect(storedRow('siteDiary', `${date}_villa`)).toMatchObject({
    workDone: 'صب السقف',
    materials: [{ name: 'رمل', qty: 2 }],
  })
})

it('opens to an engineer only the diary of his own projects', async () => {
  await continueAs('engineer', { projects: ['villa'] })
  // The project is refused before the date is looked at, so the unpadded day plays no part.
  await renderAsync(<SiteDiary projectId="school" date="2024-5-7" />)
  expect(screen.getByText('هذا المشروع ليس من مشاريعك')).toBeTruthy()
  expect(screen.queryByText('احفظ اليومية')).toBeNull()
})
