import { startApp } from '#/app/start/startApp'
import { recalled } from '#/core/deviceStore'
import './index.css'

recalled.then(() => startApp(document.getElementById('root') as HTMLElement))
