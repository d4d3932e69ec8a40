/**
 * Stands in for Meta's script for web pages, as far as a store needs it to connect its number. The window that it opens
 * is the local backend's own (`signupPage.ts`), and nobody signs in at Meta.
 */
(() => {
  const CLOSED_CHECK_MS = 250;
  const { src } = document.currentScript;
  const noAnswer = { status: "unknown", authResponse: null };

  window.FB = {
    init() {},
    login(callback, { config_id }) {
      const query = new URLSearchParams({ config_id, opener: location.origin });
      const signup = window.open(new URL(`signup?${query}`, src), "meta-signup", "popup,width=480,height=720");
      if (!signup) {
        callback(noAnswer);
        return;
      }
      const end = (response) => {
        clearInterval(watch);
        window.removeEventListener("message", read);
        callback(response);
      };
      // Goes by the origin: a window that was closed in the meantime isn't the message's source any more.
      const read = ({ origin, data }) => {
        if (origin === new URL(src).origin && data?.type === "played-login")
          end({ status: "connected", authResponse: { code: data.code } });
      };
      const watch = setInterval(() => {
        if (signup.closed) end(noAnswer);
      }, CLOSED_CHECK_MS);
      window.addEventListener("message", read);
    },
  };
  window.fbAsyncInit?.();
})();
