/** Whom a row of a sheet means: somebody of the books, or of an earlier row. */
import { searchKey } from '@/core/values/arabicText'
import { phoneKey } from '@/core/values/phoneKey'

type Person = { readonly name: string; readonly phone?: string }

type Listed<Known> = { readonly name: string; readonly phone: string; readonly known: Known }

/** Whoever gives a number that still more people share is found by his whole name alone. */
const MOST_ON_ONE_PHONE = 10

/**
 * His name and phone tell first, then his phone, unless it stands under another man's name: brothers share one. The same
 * name with another phone is somebody else; without a phone on either side it is the same person.
 */
export function peopleIndex<Known>() {
  const byPhone = new Map<string, Listed<Known>>()
  const byName = new Map<string, Listed<Known>>()
  /** Those whom the first of their phone or name hides, by both. Several are alike in both. */
  const hidden = new Map<string, Known[]>()
  const sharing = new Map<string, Listed<Known>[]>()

  /** Most names of a sheet are spelled as in the books, and folding one takes long. */
  const folded = new Map<string, string>()
  function foldedName(name: string): string {
    const known = folded.get(name)
    if (known !== undefined) return known
    const key = searchKey(name)
    folded.set(name, key)
    return key
  }

  /** Somebody is looked for before he is added. */
  let asked: { readonly person: Person; readonly name: string; readonly phone: string } | undefined
  function keysOf(person: Person) {
    if (asked?.person !== person) {
      asked = { person, name: foldedName(person.name), phone: phoneKey(person.phone) }
    }
    return asked
  }

  function add(person: Person, known: Known): void {
    const { name, phone } = keysOf(person)
    if (!name) return
    const listed = { name, phone, known }
    const namesake = byName.get(name)
    const first = phone ? byPhone.get(phone) : namesake
    if (phone && !first) byPhone.set(phone, listed)
    // Who had no phone and now gets one is told from the next of his name.
    const isLearnt = namesake?.known === known && !namesake.phone
    if (!namesake || isLearnt) byName.set(name, listed)

    if (!first || (first.known === known && first.name === name)) return
    const isAlike = first.name === name && first.phone === phone
    const alike = hidden.get(`${phone} ${name}`) ?? (isAlike ? [first.known] : [])
    if (alike.at(-1) !== known) alike.push(known)
    hidden.set(`${phone} ${name}`, alike)
    const others = sharing.get(phone) ?? []
    if (phone && others.length < MOST_ON_ONE_PHONE) sharing.set(phone, [...others, listed])
  }

  function find(person: Person): Known | undefined {
    const { name, phone } = keysOf(person)
    const [own] = (hidden.size > 0 && hidden.get(`${phone} ${name}`)) || []
    if (own !== undefined) return own
    const first = byPhone.get(phone)
    if (first) {
      if (mayBeOne(first.name, name)) return first.known
      const other = sharing.get(phone)?.find((each) => mayBeOne(each.name, name))
      if (other) return other.known
    }
    const namesake = byName.get(name)
    return namesake && (!phone || !namesake.phone) ? namesake.known : undefined
  }

  /** For a list that names each once: of those who are alike in both, the next. */
  function take(person: Person): Known | undefined {
    const { name, phone } = keysOf(person)
    const alike = hidden.size > 0 ? hidden.get(`${phone} ${name}`) : undefined
    return alike && alike.length > 1 ? alike.shift() : find(person)
  }

  /** The first who has this phone, whatever his name, and whether it is known under that name alone. */
  function holderOf(person: Person): { readonly known: Known; readonly isAlone: boolean } | undefined {
    const { phone } = keysOf(person)
    const first = byPhone.get(phone)
    return first && { known: first.known, isAlone: !sharing.has(phone) }
  }

  return { keysOf, add, find, take, holderOf }
}

/** "سالم" may be "سالم علي", and "عبدالسلام" is "عبد السلام", but "علي سالم" is his son. */
function mayBeOne(one: string, other: string): boolean {
  if (one === other) return true
  const [short, long] = one.length < other.length ? [one, other] : [other, one]
  const begun = short.replaceAll(' ', '')
  return !begun || long.split(' ').some((_, at, words) => words.slice(0, at + 1).join('') === begun)
}
