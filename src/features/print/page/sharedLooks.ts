/**
 * A document of two thousand lines says the same few looks ten thousand times. Said once, as rules, they make it a
 * quarter as long, and a browser lays it out in half the time.
 */

/** No text holds a bare ">" or quotation mark, so this finds tags alone. */
const STYLED_TAG = /<[^<>]* style="[^"]*"[^<>]*>/g
const STYLE = / style="([^"]*)"/

/** In a rule, these could end it and begin another. */
const UNFIT = /[{}\\]|&(?!quot;|#x27;)/

export function shareLooks(markup: string): { readonly markup: string; readonly css: string } {
  const names = new Map<string, string>()
  const nameOf = (look: string) => {
    const known = names.get(look)
    if (known) return known
    const name = `l${names.size}`
    names.set(look, name)
    return name
  }
  const shared = markup.replace(STYLED_TAG, (tag) => {
    const look = STYLE.exec(tag)?.[1] ?? ''
    return tag.includes(' class="') || UNFIT.test(look) ? tag : tag.replace(STYLE, ` class="${nameOf(look)}"`)
  })
  const rules = Array.from(
    names,
    ([look, name]) => `.${name}{${look.replaceAll('&quot;', '"').replaceAll('&#x27;', "'")}}`,
  )
  return { markup: shared, css: rules.join('') }
}
