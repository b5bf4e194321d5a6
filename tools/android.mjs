// Builds the application for the phone and brings it into the Android project, which is made at the first time.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { installPackages } from './packages.mjs'

// In the shell the page's own address is the phone itself, so a build without a backend could not reach anything.
if (!/^https:\/\//.test(process.env.VITE_BACKEND_URL ?? '')) {
  console.error('Name the backend first: VITE_BACKEND_URL=https://… VITE_BACKEND_PUBLIC_KEY=… VITE_PUBLIC_URL=https://… npm run android')
  process.exit(1)
}
if (!/^https:\/\//.test(process.env.VITE_PUBLIC_URL ?? '')) {
  console.error('Name the address where browsers open the application, for printed codes and links: VITE_PUBLIC_URL=https://…')
  process.exit(1)
}
if (!process.env.VITE_BACKEND_PUBLIC_KEY) {
  console.warn('Without VITE_BACKEND_PUBLIC_KEY the application carries the key of the local backend, which no other one accepts.')
}
// Without this file of the push service the application would end at its first registration.
const pushFile = 'android/app/google-services.json'
if (!existsSync(pushFile)) {
  console.warn(`Without ${pushFile} the phones get no push messages. Put it there and run this again.`)
  process.env.VITE_PUSH = 'off'
}
installPackages()
const commands = ['vite build --logLevel warn', ...(existsSync('android') ? [] : ['cap add android']), 'cap sync android']
for (const command of commands) {
  const [program, ...args] = command.split(' ')
  const { status } = spawnSync(program, args, { stdio: 'inherit' })
  if (status !== 0) process.exit(status ?? 1)
}

const manifest = 'android/app/src/main/AndroidManifest.xml'
const needed = [
  // The shell asks its user for these only when they stand here. Both belong to the microphone.
  '<uses-permission android:name="android.permission.RECORD_AUDIO" />',
  '<uses-permission android:name="android.permission.MODIFY_AUDIO_SETTINGS" />',
  // Since Android 11 many phones hide their camera from an application that does not name it, and the shell opens the files instead.
  '<queries><intent><action android:name="android.media.action.IMAGE_CAPTURE" /></intent></queries>',
]
const text = readFileSync(manifest, 'utf8')
const missing = needed.filter((line) => !text.includes(line)).map((line) => `    ${line}\n`)
writeFileSync(manifest, text.replace('</manifest>', `${missing.join('')}</manifest>`))
