import { startApp } from '#/app/start/startApp'
import './index.css'

startApp(document.getElementById('root') as HTMLElement)
