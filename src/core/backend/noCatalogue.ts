/**
 * Stands in a build for the catalogue of data lakes that the backend's client brings along: nobody here asks for one, and everybody
 * would wait for it before the sign-in page.
 */
export class IcebergRestCatalog {}
