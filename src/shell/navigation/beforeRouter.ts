/**
 * To be imported before anything else. On its first load in a session the router looks for scroll positions and finds
 * text that is no JSON. It takes that well, but the browser reads the whole script again to describe the error:
 * a noticeable part of the start on a slow phone.
 */
const key = 'vue-router:scroll'
try {
  if (!sessionStorage.getItem(key)) sessionStorage.setItem(key, '{}')
} catch {
  // A shell without storage starts a little later.
}
