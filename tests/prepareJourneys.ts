import { templateOf } from '../local-backend/template.ts'
import { takeTemporaryFolder } from './temporaryFolder.ts'

/** Makes the database that every worker's backend begins with, so that they do not all wait for it. */
export default async function prepare() {
  const tidyUp = takeTemporaryFolder()
  await templateOf('demo')
  return tidyUp
}
