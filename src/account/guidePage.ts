/** Where a page of the guides lies: beside the application's own start page. */
export const guidePage = (page: string) => `${import.meta.env.BASE_URL}static/bguide/${page}.html`
