// Prints where Chromium is, and first installs it when the machine has none.
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

function onPath(...names) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find((file) => existsSync(file))
}

// The headless shell comes first: it runs the same tests in half the time.
const findChromium = () => process.env.CHROMIUM || onPath('chromium-headless-shell', 'chromium', 'google-chrome')

function install() {
  console.error('Installing Chromium …')
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo']
  for (const call of ['update', 'install -y --no-install-recommends chromium-headless-shell fonts-liberation']) {
    const [command, ...args] = [...asRoot, 'apt-get', '-qq', ...call.split(' ')]
    spawnSync(command, args, { stdio: ['inherit', 2, 2] })
  }
}

if (!findChromium() && onPath('apt-get')) install()
const found = findChromium()
if (!found) {
  console.error('The browser tests need Chromium. Install it, or name its program in the setting CHROMIUM.')
  process.exit(1)
}
console.log(found)
