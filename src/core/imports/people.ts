/** Whom a row of a sheet means: somebody of the books, or of an earlier row. */
import { NO_ROWS, rememberLast } from '@/core/records/lists'
import { searchKey } from '@/core/values/arabicText'
import { phoneKey } from '@/core/values/phoneKey'

type Person = { readonly name: string; readonly phone?: string }

type Listed<Known> = { readonly name: string; readonly phone: string; readonly known: Known }

/** "عبدالله" is "عبد الله", and "محل النور - جنزور" needs no dash. */
const BETWEEN_NAMES = /[ \-–_().,،/'"]+/g

/** Whoever gives a number that still more people share is found by his whole name alone. */
const MOST_ON_ONE_PHONE = 10

/**
 * His name and phone tell first, then his phone, unless it stands under another man's name: brothers share one. The same
 * name with another phone is somebody else; without a phone on either side it is the same person.
 */
export function peopleIndex<Known>() {
  const byBoth = new Map<string, Known[]>()
  const byPhone = new Map<string, Listed<Known>[]>()
  const byName = new Map<string, Listed<Known>>()
  const sharedNames = new Set<string>()

  /** Most names of a sheet are spelled as in the books, and folding one takes long. */
  const folded = new Map<string, { readonly name: string; readonly letters: string }>()
  function foldedName(typed: string) {
    const known = folded.get(typed)
    if (known) return known
    const name = searchKey(typed)
    const made = { name, letters: name.replace(BETWEEN_NAMES, '') || name }
    folded.set(typed, made)
    return made
  }
  const keysOf = rememberLast((person: Person) => {
    const { name, letters } = foldedName(person.name)
    const phone = phoneKey(person.phone)
    return { name, letters, phone, both: `${phone} ${letters}` }
  })

  function add(person: Person, known: Known): void {
    const { name, letters, phone, both } = keysOf(person)
    if (!name) return
    const alike = byBoth.get(both)
    if (alike?.at(-1) === known) return
    if (alike) alike.push(known)
    else byBoth.set(both, [known])

    const listed = { name, phone, known }
    const onPhone = byPhone.get(phone)
    if (phone && !onPhone) byPhone.set(phone, [listed])
    else if (onPhone && onPhone.length < MOST_ON_ONE_PHONE) onPhone.push(listed)
    const namesake = byName.get(letters)
    if (namesake && namesake.known !== known) sharedNames.add(letters)
    // Who had no phone and now gets one is told from the next of his name.
    if (!namesake || (namesake.known === known && !namesake.phone)) byName.set(letters, listed)
  }

  /** `maySpell` says who may be meant by a name that is only like his. */
  function find(person: Person, maySpell: (known: Known) => boolean = () => true): Known | undefined {
    const { name, letters, phone, both } = keysOf(person)
    const [own] = byBoth.get(both) ?? []
    if (own !== undefined) return own
    const onPhone = byPhone.get(phone)?.find((each) => mayBeOne(each.name, name) && maySpell(each.known))
    if (onPhone) return onPhone.known
    const namesake = byName.get(letters)
    return namesake && (!phone || !namesake.phone) ? namesake.known : undefined
  }

  /** All who have this very name and phone. */
  const twinsOf = (person: Person): readonly Known[] => byBoth.get(keysOf(person).both) ?? NO_ROWS

  /** The first who has this phone, whatever his name, and whether it is known under that name alone. */
  function holderOf(person: Person): { readonly known: Known; readonly isAlone: boolean } | undefined {
    const [first, ...others] = byPhone.get(keysOf(person).phone) ?? []
    return first && { known: first.known, isAlone: others.length === 0 }
  }

  /** The first who has this name, whatever his phone, and whether nobody else has it. */
  function namesakeOf(person: Person): { readonly known: Known; readonly isAlone: boolean } | undefined {
    const { letters } = keysOf(person)
    const first = byName.get(letters)
    return first && { known: first.known, isAlone: !sharedNames.has(letters) }
  }

  return { add, find, twinsOf, holderOf, namesakeOf }
}

const TITLE = /^(ال)?(حاج|حاجه|شيخ|سيد|سيده|استاذ|استاذه|دكتور|دكتوره|مهندس|مهندسه) (?=.)/

/**
 * "سالم" may be "الحاج سالم علي", "سالم الورفلي" is "سالم علي الورفلي", and "عبدالسلام" is "عبد السلام", but "علي سالم"
 * is his son.
 */
function mayBeOne(one: string, other: string): boolean {
  if (one === other) return true
  const names = [one.replace(TITLE, ''), other.replace(TITLE, '')]
  const [short = '', long = ''] = names.sort((a, b) => a.length - b.length)
  const begun = short.replaceAll(' ', '')
  if (!begun || long.split(' ').some((_, at, words) => words.slice(0, at + 1).join('') === begun)) return true
  const [given, ...family] = short.split(' ')
  return family.length > 0 && long.startsWith(`${given} `) && long.endsWith(` ${family.join(' ')}`)
}
