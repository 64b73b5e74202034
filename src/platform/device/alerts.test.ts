import { openAlerts, showAlert } from './alerts'

it('asks one question at a time and takes one answer to each', () => {
  const heard: string[] = []
  showAlert({
    title: 'حذف الفاتورة؟',
    buttons: [{ text: 'احذف', onPress: () => heard.push('deleted') }],
    onDismiss: () => heard.push('first dismissed'),
  })
  showAlert({ title: 'تعذّر الحفظ', onDismiss: () => heard.push('second dismissed') })
  const [first, second] = openAlerts()

  second?.answer()
  first?.answer(first.buttons[0])
  first?.answer()
  expect(openAlerts()).toEqual([second])

  second?.answer()
  expect(heard).toEqual(['deleted', 'second dismissed'])
  expect(openAlerts()).toEqual([])
})
