import { startApp } from '#/app/start/startApp'
import { recalled } from '#/core/localStorageNotes'
import './index.css'

recalled.then(() => startApp(document.getElementById('root') as HTMLElement))
