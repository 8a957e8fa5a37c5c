/** What people can be reached at, wherever it is entered. */
export const contactPatterns = {
  email:
    /^(?:[^<>()[\]\\.,;:@"\s]+(?:\.[^<>()[\]\\.,;:@"\s]+)*|"[^"]+")@(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,})$/i,
  phone: /^[\d ()+-]{9,17}$/,
}
