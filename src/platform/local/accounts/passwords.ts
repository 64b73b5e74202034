/** A password is kept only as a salted, slow hash. */
import { pbkdf2 } from './pbkdf2'
import { randomText } from './randomText'

/** It carries its own cost, so that the cost of new ones can be raised. */
export type PasswordHash = { readonly salt: string; readonly rounds: number; readonly hash: string }

const SALT_LENGTH = 24

let roundsOfNewHashes = 600_000

/** For tests, which sign up hundreds of users. */
export function setPasswordCost(rounds: number): void {
  roundsOfNewHashes = rounds
}

export async function hashPassword(password: string): Promise<PasswordHash> {
  const salt = randomText(SALT_LENGTH)
  const rounds = roundsOfNewHashes
  return { salt, rounds, hash: await hexHash(password, salt, rounds) }
}

/** Takes as long where no password is kept, or the wait would tell whose address has an account. */
export async function isPasswordOf(kept: PasswordHash | undefined, password: string): Promise<boolean> {
  const { salt, rounds } = kept ?? { salt: randomText(SALT_LENGTH), rounds: roundsOfNewHashes }
  return (await hexHash(password, salt, rounds)) === kept?.hash
}

async function hexHash(password: string, salt: string, rounds: number): Promise<string> {
  const bytes = await pbkdf2(password, salt, rounds)
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}
