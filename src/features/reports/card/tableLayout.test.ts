import { tableLayout } from './tableLayout'

const names = { label: 'الصنف' }
const money = { label: 'المبلغ', kind: 'money' as const }
const date = { label: 'اليوم', kind: 'date' as const }

it.each([
  ['fits with names of 110', [names, money, money], 318, { stretching: 0, widths: [150, 104, 104] }],
  ['scrolls when a point is missing', [names, money, money], 317, { widths: [195, 104, 104] }],
  [
    'narrows the names for a whole figure',
    [names, money, money, money],
    340,
    { widths: [114, 104, 104, 104] },
  ],
  ['shows two amounts on a common phone', [names, money, money, date], 326, { widths: [100, 104, 104, 92] }],
  ['may cut a text at the edge', [names, money, names], 300, { widths: [150, 104, 120] }],
  ['stretches its first text, wherever it stands', [date, names], 300, { stretching: 1, widths: [92, 150] }],
  ['stretches its first column without any text', [date, money], 300, { stretching: 0, widths: [92, 104] }],
])('%s', (_, columns, room, layout) => {
  expect(tableLayout(columns, room)).toEqual(layout)
})
