import { spawnSync } from 'node:child_process'
import { lstatSync, readFileSync } from 'node:fs'
import { resolve } from 'node:path'

const packagesIn = (file) => JSON.parse(readFileSync(file, 'utf8')).packages

/** Whether every package of the lock file stands in node_modules in its version. */
function areInstalled() {
  try {
    const present = packagesIn('node_modules/.package-lock.json')
    const wanted = Object.entries(packagesIn('package-lock.json')).filter(([path, { optional }]) => path !== '' && !optional)
    return wanted.every(([path, { version }]) => present[path]?.version === version)
  } catch {
    return false
  }
}

/** Installs what is missing, and lets the packages' commands be called by their names. */
export function installPackages() {
  process.env.PATH = `${resolve('node_modules/.bin')}:${process.env.PATH}`
  // A linked folder belongs to another working copy, and emptying it would stop whoever works there.
  if (lstatSync('node_modules', { throwIfNoEntry: false })?.isSymbolicLink() || areInstalled()) return
  console.log('Installing packages …')
  // Servers often say NODE_ENV=production, which leaves out what builds and starts the application.
  if (spawnSync('npm', ['ci', '--include=dev', '--no-audit', '--no-fund'], { stdio: 'inherit' }).status === 0) return
  console.error('The packages could not be installed; the reason stands above.')
  process.exit(1)
}
