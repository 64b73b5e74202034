/** Whose row it is: somebody's of the books, of an earlier row, or of nobody yet. */
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import { groupBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { searchKey } from '@/core/values/arabicText'
import { phoneKey } from '@/core/values/phoneKey'
import { mapInPieces, type Pieces } from '@/core/values/pieces'
import { type ImportIssue, problem } from './numberCell'
import { peopleIndex } from './people'

export type Party = CustomerRecord | SupplierRecord

export type Person = Pick<Party, 'name' | 'phone'>

/** Until the user has said whether somebody is the same, he is where he owes the same. */
type Answer = 'same' | 'another' | undefined

export type PersonAnswers = {
  /** Whose phone the books have under quite another name. */
  readonly onSamePhone?: Answer
  /** Whose name the books have with another phone. */
  readonly onSameName?: Answer
}

export type Owner = {
  /** Of the books, or the line that adds him. */
  readonly known?: Party | number
  /** Whom he may be, which the user is asked. */
  readonly asked?: { readonly phoneHolderId?: RecordId; readonly namesakeId?: RecordId }
  /** Who else has his phone or his name. */
  readonly issues?: readonly ImportIssue[]
}

type PeopleIndex = ReturnType<typeof peopleIndex<Party | number>>

type OwesAsMuch = (known: Party) => boolean

type OwnerOf = (person: Person, line: number, owesAsMuch: OwesAsMuch) => Owner

/** `listed` are the people of all rows, and `isListed` tells whether one of them has that name. */
export function* rowOwners(
  existing: readonly Party[],
  listed: readonly Person[],
  isListed: (nameKey: string) => boolean,
  { onSamePhone, onSameName }: PersonAnswers,
): Pieces<OwnerOf> {
  const people: PeopleIndex = peopleIndex()
  yield* mapInPieces(existing, (person) => people.add(person, person))
  const namesakeOf = namesakesIn(people, listed)
  const named = namedIn(people, listed)
  const found = new Set<Party | number>()
  const oneOfName = oneOfNameIn(people, existing, listed, found)
  /** A list names each once: a name that is merely like somebody's is another man's where he has a row of his own. */
  const mayBeMeant = (known: Party | number) =>
    typeof known === 'object' && !found.has(known) && !named().has(known)

  function ownerOf(person: Person, owesAsMuch: OwesAsMuch): Owner {
    const known = people.find(person, mayBeMeant)
    if (typeof known === 'object') return { known: oneOfName(person, known, owesAsMuch) }
    if (known !== undefined) return { known }

    const ask = (suspect: Party, answer: Answer, asked: Owner['asked'], issue: ImportIssue): Owner => {
      const isHimself = answer ? answer === 'same' : owesAsMuch(suspect)
      return isHimself ? { known: suspect, asked } : { asked, issues: [issue] }
    }
    const namesake = namesakeOf(person)
    if (namesake?.isAsked) {
      return ask(namesake.known, onSameName, { namesakeId: namesake.known.id }, ANOTHER_PHONE)
    }
    const holder = people.holderOf(person)
    if (!holder) return { issues: namesake && [ANOTHER_PHONE] }
    const issue = otherHolder(holder.known)
    const former = formerOf(holder, isListed)
    return former ? ask(former, onSamePhone, { phoneHolderId: former.id }, issue) : { issues: [issue] }
  }

  return (person, line, owesAsMuch) => {
    const owner = ownerOf(person, owesAsMuch)
    const { known = line } = owner
    found.add(known)
    people.add(person, known)
    return owner
  }
}

/** Several may have one name and phone, or a row no phone: then who owes as much is meant, or else the next. */
function oneOfNameIn(
  people: PeopleIndex,
  existing: readonly Party[],
  listed: readonly Person[],
  found: ReadonlySet<Party | number>,
) {
  let namesakes: ReadonlyMap<string, readonly Party[]> | undefined
  let phones: ReadonlySet<string> | undefined
  return (person: Person, known: Party, owesAsMuch: OwesAsMuch): Party => {
    const isAlone = person.phone ? people.twinsOf(person).length < 2 : people.namesakeOf(person)?.isAlone
    if (isAlone) return known
    namesakes ??= groupBy(existing, ({ name }) => searchKey(name))
    phones ??= new Set(listed.map((each) => phoneKey(each.phone)))
    const phone = phoneKey(person.phone)
    const left = namesakes.get(searchKey(person.name))?.filter((each) => {
      const own = phoneKey(each.phone)
      return !found.has(each) && (own === phone || (!phone && !phones?.has(own)))
    })
    return left?.find(owesAsMuch) ?? (found.has(known) ? left?.[0] : known) ?? known
  }
}

/** Who has a row under his own name. Names that are merely alike are seldom, and the rows are matched when one is first met. */
function namedIn(people: PeopleIndex, listed: readonly Person[]): () => ReadonlySet<unknown> {
  let named: ReadonlySet<unknown> | undefined
  return () => {
    named ??= new Set(listed.map((person) => people.find(person, () => false)))
    return named
  }
}

const ANOTHER_PHONE = problem('الاسم نفسه عندك بهاتف آخر: يُضاف هذا وحده')

function otherHolder(holder: Party | number): ImportIssue {
  return problem(
    typeof holder === 'number'
      ? `رقم الهاتف نفسه لاسم آخر في السطر ${holder}`
      : `رقم الهاتف نفسه عندك باسم «${holder.name}»: يُضاف هذا وحده`,
  )
}

/** Who may have got another name: nobody who shares his phone, or has a row of his own. */
function formerOf(
  { known, isAlone }: { readonly known: Party | number; readonly isAlone: boolean },
  isListed: (nameKey: string) => boolean,
): Party | undefined {
  if (typeof known === 'number' || !isAlone || isListed(searchKey(known.name))) return undefined
  return known
}

/**
 * Who has somebody's name in the books with another phone, and no row of his own. `isAsked` where he alone has that name,
 * and the sheet no third phone for it. The rows are matched when that is first needed, which is seldom.
 */
function namesakesIn(people: PeopleIndex, listed: readonly Person[]) {
  let rowsOf: ReadonlyMap<Party | number, readonly Person[]> | undefined
  return (person: Person): { readonly known: Party; readonly isAsked: boolean } | undefined => {
    const { known, isAlone } = people.namesakeOf(person) ?? {}
    if (typeof known !== 'object') return undefined
    rowsOf ??= groupBy(listed, (each) => people.find(each) ?? people.namesakeOf(each)?.known)
    const phones = new Set(rowsOf.get(known)?.map(({ phone }) => phoneKey(phone)))
    if (isAlone && phones.has(phoneKey(known.phone))) return undefined
    return { known, isAsked: isAlone === true && phones.size === 1 }
  }
}
