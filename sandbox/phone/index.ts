/** Runs before the application: the address chooses the shell that it finds. */
const shell = new URLSearchParams(location.search).get('shell')
if (shell) console.info(`sandbox phone: ${shell}`)
