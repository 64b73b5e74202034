/*
 * Feeds publishedToolsOf malformed and oversized input and checks what survives. anEntry builds a
 * valid entry whose fields a case can override, so what a case overrides is what it is about.
 */
import { publishedToolsOf } from './publishedTools'

const anEntry = (fields: object = {}) => ({ id: 'p12345', title: 'الأكثر مبيعًا', spec: {}, ...fields })

describe('publishedToolsOf', () => {
  it.each([
    { entry: 'whose id has a capital', fields: { id: 'P12345' } },
    { entry: 'whose id is too short', fields: { id: 'p1234' } },
    { entry: 'with a blank title', fields: { title: ' \n ' } },
    { entry: 'whose spec is a list', fields: { spec: [] } },
  ])('drops an entry $entry, which then reserves nothing', ({ fields }) => {
    // The second and last entries share the default id p12345, so the earlier one wins. In the
    // blank-title and list-spec cases the dropped entry had that id too.
    const tools = publishedToolsOf({
      tools: [anEntry(fields), null, anEntry({ title: 'الثاني' }), anEntry()],
    })
    expect(tools.map(({ title }) => title)).toEqual(['الثاني'])
  })

  it('cleans texts and trades', () => {
    // An emoji takes two UTF-16 units, so cutting by units would leave 40 of them, not 80.
    const fields = {
      title: '😀'.repeat(100),
      description: ' سطر\n\nواحد ',
      trades: ['retail', 'Retail', 'x', 7],
      publishedAt: 5,
    }
    expect(publishedToolsOf([anEntry(fields)])).toEqual([
      anEntry({ title: '😀'.repeat(80), description: 'سطر واحد', trades: ['retail'], publishedAt: '' }),
    ])
  })

  it('takes thirty at most, and none from a document without a list', () => {
    expect(
      publishedToolsOf(Array.from({ length: 40 }, (_, at) => anEntry({ id: `pview${at}` }))),
    ).toHaveLength(30)
    expect(publishedToolsOf({ tools: 'none' })).toEqual([])
  })
})
