/** The process that `log.test.ts` kills: it writes numbered batches for ever, and prints each confirmed one. */
import { writeSync } from 'node:fs'
import { fileHome } from '@/platform/local/database/log/fileHome'
import { privilegedAccess } from '@/platform/local/database/privileged'
import { DocumentServer } from '@/platform/local/database/server'

const STANDARD_OUTPUT = 1

async function writeForEver(file: string): Promise<never> {
  const database = privilegedAccess(new DocumentServer(fileHome(file)))
  for (;;) {
    const confirmed = await database.transact((documents) => {
      const batch = Number(documents.get('rows/0')?.batch ?? 0) + 1
      // Enough that the log is written afresh every few batches, so some kills fall into that too.
      for (let row = 0; row < 100; row++) documents.set(`rows/${row}`, { batch, filler: 'ب'.repeat(2000) })
      return batch
    })
    writeSync(STANDARD_OUTPUT, `${confirmed}\n`)
  }
}

void writeForEver(String(process.argv[2]))
