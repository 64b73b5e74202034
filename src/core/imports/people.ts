/** Whom a row of a sheet means: somebody of the books, or of an earlier row. */
import { searchKey } from '@/core/values/arabicText'
import { phoneKey } from '@/core/values/phoneKey'

type Person = { readonly name: string; readonly phone?: string }

/**
 * The phone tells first. The same name with another phone is somebody else; without a phone on either side it is the
 * same person. Of two with one key, the first keeps it.
 */
export function peopleIndex<Known>() {
  const byPhone = new Map<string, Known>()
  const byName = new Map<string, { readonly phone: string; readonly known: Known }>()

  function add(person: Person, known: Known): void {
    const [phone, name] = [phoneKey(person.phone), searchKey(person.name)]
    if (phone && !byPhone.has(phone)) byPhone.set(phone, known)
    const namesake = byName.get(name)
    // Who had no phone and now gets one is told from the next of his name.
    const isLearnt = namesake?.known === known && !namesake.phone
    if (name && (!namesake || isLearnt)) byName.set(name, { phone, known })
  }

  function find(person: Person): Known | undefined {
    const phone = phoneKey(person.phone)
    const own = phone ? byPhone.get(phone) : undefined
    if (own !== undefined) return own
    const namesake = byName.get(searchKey(person.name))
    return namesake && (!phone || !namesake.phone || phone === namesake.phone) ? namesake.known : undefined
  }

  return { add, find }
}
