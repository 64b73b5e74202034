import { typedCommaAsPoint } from './typing'

it.each([
  { why: 'a comma typed at the end', before: '12', after: '12,', text: '12.' },
  { why: 'a comma typed in the middle', before: '125', after: '12,5', text: '12.5' },
  { why: 'a comma typed over a selection', before: '125', after: ',', text: '.' },
  { why: 'a comma typed behind an old one', before: '1,250', after: '1,250,', text: '1,250.' },
  { why: 'a digit typed behind an old comma', before: '1,250', after: '1,2500', text: '1,2500' },
  { why: 'a digit typed before an old comma', before: '1,250', after: '15,250', text: '15,250' },
  { why: 'a digit deleted before an old comma', before: '12,500', after: '1,500', text: '1,500' },
  { why: 'a pasted amount', before: '', after: '1,250', text: '1,250' },
  { why: 'pasted thousands', before: '1', after: '1,250', text: '1,250' },
])('$why gives "$text"', ({ before, after, text }) => {
  expect(typedCommaAsPoint(before, after)).toBe(text)
})
