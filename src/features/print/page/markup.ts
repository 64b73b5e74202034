/**
 * Draws a document as HTML text. The elements are a browser's, on the phone too, where nothing else can turn them
 * into text. Components are plain functions here, without state. All text is escaped.
 */
import { type CSSProperties, Fragment, isValidElement, type ReactNode } from 'react'

/**
 * What an element carries in `props`. React keeps `key` apart from them, so a key never reaches
 * the markup.
 */
type Props = Readonly<Record<string, unknown>> & { readonly children?: ReactNode }

/**
 * Elements that HTML writes without an end tag. Children given to one of these are dropped without
 * an error.
 */
const EMPTY_TAGS = new Set(['br', 'hr', 'img', 'col'])

/** Written in capitals within the name, as HTML and SVG do. All others are written with hyphens. */
const CAPITALS = new Set(['viewBox', 'preserveAspectRatio', 'colSpan', 'rowSpan'])
/**
 * A number under any other style name gets "px", unless it is 0. A property that takes a bare
 * number must stand here, or `lineHeight: 1.5` would become "1.5px".
 */
const WITHOUT_UNIT = new Set([
  'flex',
  'flexGrow',
  'flexShrink',
  'fontWeight',
  'lineHeight',
  'opacity',
  'order',
  'zIndex',
])

const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#x27;',
}

const escaped = (text: string) => text.replace(/[&<>"']/g, (sign) => ENTITIES[sign] ?? '')

/**
 * A leading capital gets a hyphen too, as vendor prefixes need: `WebkitPrintColorAdjust` becomes
 * "-webkit-print-color-adjust".
 */
const hyphened = (name: string) => name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)

export function markupOf(node: ReactNode): string {
  if (node === null || node === undefined || typeof node === 'boolean') return ''
  if (typeof node === 'string' || typeof node === 'number' || typeof node === 'bigint')
    return escaped(String(node))
  if (isValidElement<Props>(node)) return elementMarkup(node.type, node.props)
  // Text is iterable as well, but has returned above. A plain object isn't, and ends in the error
  // below.
  if (Symbol.iterator in node) return Array.from(node, markupOf).join('')
  throw new Error('A document holds only elements and text.')
}

function elementMarkup(type: unknown, props: Props): string {
  if (type === Fragment) return markupOf(props.children)
  // The component runs at once and its result is drawn in turn, so it may return text, a list or
  // another component. Hooks can't work here, since React isn't rendering.
  if (typeof type === 'function') return markupOf(type(props))
  if (typeof type !== 'string') throw new Error('A document is drawn with plain functions.')

  const { children, ...attributes } = props
  const opening = `<${type}${Object.entries(attributes).map(attributeMarkup).join('')}>`
  return EMPTY_TAGS.has(type) ? opening : `${opening}${markupOf(children)}</${type}>`
}

function attributeMarkup([name, value]: [string, unknown]): string {
  if (value === undefined || value === null) return ''
  if (name === 'style') return ` style="${escaped(styleText(value as CSSProperties))}"`
  // These attributes spell out both truth values, as in `data-x="false"`. Elsewhere `false` leaves
  // the attribute out and `true` gives it an empty value.
  const isSaid = name.startsWith('aria-') || name.startsWith('data-')
  if (value === false && !isSaid) return ''
  const written = CAPITALS.has(name) ? name : name === 'className' ? 'class' : hyphened(name)
  return ` ${written}="${value === true && !isSaid ? '' : escaped(String(value))}"`
}

function styleText(style: CSSProperties): string {
  return Object.entries(style)
    .filter(([, value]) => value !== undefined && value !== null && value !== '')
    .map(([name, value]) => {
      const length =
        typeof value === 'number' && value !== 0 && !WITHOUT_UNIT.has(name) ? `${value}px` : value
      return `${hyphened(name)}:${length}`
    })
    .join(';')
}
