/*
 * Holds markupOf to the output of React's own static renderer, which serves as the reference. Each
 * case renders one node both ways and compares the strings, so escaping, style units, omitted
 * values and void tags must agree to the letter.
 */
import type { ReactNode } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'

import { markupOf } from './markup'

/**
 * Covers function components, and an undefined attribute that has to be left out.
 */
function Cell({ text, wide }: { text: ReactNode; wide?: boolean }) {
  return <td colSpan={wide ? 2 : undefined}>{text}</td>
}

/**
 * Mixes tags, both quotes and an ampersand with "$&", which String.replace would expand in a
 * replacement, and a right-to-left override.
 */
const HOSTILE = `</style><script>alert(1)</script> "'& $& \u202e`

describe('the markup of a document', () => {
  it.each<[string, ReactNode]>([
    [
      'text that means harm',
      <p key="1" title={HOSTILE}>
        {HOSTILE}
      </p>,
    ],
    [
      'styles, lengths and bare numbers',
      <b key="1" style={{ lineHeight: 1.5, fontSize: 12, marginTop: 0, WebkitPrintColorAdjust: 'exact' }} />,
    ],
    [
      'components, lists and what is left out',
      <table key="1">
        <tbody>
          <tr>
            <Cell wide text={[1, null, false, 'أ']} />
            <Cell text={0} />
          </tr>
        </tbody>
      </table>,
    ],
    [
      'pictures',
      <svg key="1" viewBox="0 0 2 2" aria-hidden>
        <path strokeWidth={2} d="M0 0h2" />
      </svg>,
    ],
    [
      'tags that hold nothing',
      <div key="1" className="a" data-nobreak>
        <br />
        <img src="data:," alt="" />
      </div>,
    ],
  ])('is what a browser would be sent: %s', (_, node) => {
    // React closes void tags with "/>", which is evened out before comparing.
    const sent = renderToStaticMarkup(node).replaceAll('/>', '>')
    expect(markupOf(node)).toBe(sent)
  })
})
