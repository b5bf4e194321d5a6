// One entry for both maps: the library that they share then stays out of the code that other pages load.
export { LeafletLiveMap } from './LeafletLiveMap'
export { LeafletMap } from './LeafletMap'
