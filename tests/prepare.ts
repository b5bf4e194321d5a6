import { templateOf } from '../local-backend/template.ts'
import { takeTemporaryFolder } from './temporaryFolder.ts'

/** Makes the empty database that the workers copy, so that they do not all wait for it. */
export default async function prepare() {
  const tidyUp = takeTemporaryFolder()
  await templateOf('schema')
  return tidyUp
}
