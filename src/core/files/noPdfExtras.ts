/** Stands in a build for what `jspdf` loads when somebody gives it markup or vector graphics: here it gets pictures and text only. */
export default undefined
