/*
 * Drives the queue of alerts by calling `answer` directly, as a dialog would, and checks what the
 * callers hear. The queue belongs to the module and outlives a test, so each test has to empty it.
 */
import { openAlerts, showAlert } from './alerts'

it('hears no answer to a question that was withdrawn, and asks the next', () => {
  const answered = jest.fn()
  const withdraw = showAlert({ title: 'الخروج دون حفظ؟', onDismiss: answered })
  showAlert({ title: 'تعذّر الحفظ' })
  const [question, next] = openAlerts()
  withdraw()
  // The second call finds its alert gone from the queue and changes nothing.
  withdraw()
  question?.answer()
  expect(answered).not.toHaveBeenCalled()
  expect(openAlerts()).toEqual([next])
  next?.answer()
})

it('asks one question at a time and takes one answer to each', () => {
  const heard: string[] = []
  showAlert({
    title: 'حذف الفاتورة؟',
    buttons: [{ text: 'احذف', onPress: () => heard.push('deleted') }],
    onDismiss: () => heard.push('first dismissed'),
  })
  showAlert({ title: 'تعذّر الحفظ', onDismiss: () => heard.push('second dismissed') })
  const [first, second] = openAlerts()

  // Out of turn: only the head of the queue may answer, so this is ignored.
  second?.answer()
  first?.answer(first.buttons[0])
  first?.answer()
  expect(openAlerts()).toEqual([second])

  second?.answer()
  expect(heard).toEqual(['deleted', 'second dismissed'])
  expect(openAlerts()).toEqual([])
})
