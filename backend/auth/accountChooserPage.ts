/*
 * Builds the whole sign-in page as one string of HTML, with its style and script inside. The
 * origin of the opening page is checked first, so a bad one throws before anything is rendered. It
 * then travels in a data attribute of the body, where the script picks it up as the only target of
 * its message. A click on a sample person and the form for another account both end in the
 * script's `choose`, which posts the identity to the opener and closes the window.
 */
import { ServiceError } from "../errors";
import { escapeHtml, pageStyle } from "../pages";
import { samplePeople } from "./samplePeople";

/**
 * Stands in for Google's own sign-in window: a page that asks who signs in, and tells the page that opened it. It sends
 * the identity as JSON text, the form in which `accounts:signInWithIdp` gets it back.
 */
export function renderAccountChooser(query: URLSearchParams): string {
  // A query without an origin gives an empty text, which doesn't parse as a URL and is refused
  // like any other bad one.
  const origin = readOpenerOrigin(query.get("origin") ?? "");
  // Values reach the script through escaped data attributes, so its own text stays constant. It
  // finds its elements by `#problem`, `.person`, `form` and `details`, which have to stay in step
  // with this markup. The doubled backslash leaves `\S` in the `pattern`: a name of blanks alone
  // is stopped before the script trims it to nothing.
  return `<!doctype html>
<html lang="es">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Elige una cuenta</title>
<style>${pageStyle}${STYLE}</style>
</head>
<body data-opener-origin="${escapeHtml(origin)}">
<main>
  <h1>Elige una cuenta</h1>
  <p class="muted">para entrar a Quorvi en este equipo</p>
  <p id="problem" role="alert"></p>
  <div class="card">
    ${samplePeople.map(renderPerson).join("\n    ")}
    <details>
      <summary class="row">
        <span class="avatar">${OTHER_ACCOUNT_ICON}</span>
        <span class="name">Usar otra cuenta</span>
      </summary>
      <form>
        <label>Nombre <input name="name" autocomplete="name" maxlength="80" pattern=".*\\S.*" required></label>
        <label>Correo electrónico <input name="email" type="email" autocomplete="email" required></label>
        <button class="main-action">Continuar</button>
      </form>
    </details>
  </div>
</main>
<script>${SCRIPT}</script>
</body>
</html>`;
}

function renderPerson({ name, email }: (typeof samplePeople)[number]): string {
  // Each word shrinks to its first character and loses the space after it: "Ana María López"
  // becomes "AML".
  const initials = name.replace(/(\S)\S*\s*/g, "$1");
  // Initials are escaped after they are cut, since cutting escaped text could leave a bare "&". In
  // the browser, `dataset` gives back the name and address unescaped. The class `person` is what
  // makes a row choose an account: the summary for another account has only `row`, and just
  // unfolds the form.
  return `<button class="row person" data-name="${escapeHtml(name)}" data-email="${escapeHtml(email)}">
      <span class="avatar" aria-hidden="true">${escapeHtml(initials)}</span>
      <span><span class="name">${escapeHtml(name)}</span><span class="muted">${escapeHtml(email)}</span></span>
    </button>`;
}

/** Reads the origin of the page that gets the answer. No other page gets it. */
function readOpenerOrigin(text: string): string {
  const address = URL.canParse(text) ? new URL(text) : undefined;
  // Text that doesn't parse leaves `address` undefined and fails here too. Schemes such as `data:`
  // have the origin "null", which `postMessage` doesn't take as a target.
  if (address?.protocol !== "http:" && address?.protocol !== "https:") {
    throw new ServiceError("INVALID_ARGUMENT", "The account chooser needs the origin of the page that opens it.");
  }
  // Path, query and a default port fall away, so a full page address works as well as a bare
  // origin.
  return address.origin;
}

/** The e-mail address identifies the person, so whoever types a sample person's address gets that account. */
const SCRIPT = `
  const choose = (name, typedEmail) => {
    const email = typedEmail.toLowerCase();
    if (!opener) {
      document.getElementById("problem").textContent =
        "Esta ventana perdió el contacto con Quorvi. Ciérrala y vuelve a intentarlo.";
      return;
    }
    opener.postMessage(JSON.stringify({ sub: email, email, name }), document.body.dataset.openerOrigin);
    close();
  };
  for (const person of document.querySelectorAll(".person")) {
    person.addEventListener("click", () => choose(person.dataset.name, person.dataset.email));
  }
  const form = document.querySelector("form");
  form.addEventListener("submit", (event) => {
    event.preventDefault();
    choose(form.elements.name.value.trim(), form.elements.email.value.trim());
  });
  // The event comes a moment later, when somebody quick may already be in the next field.
  document.querySelector("details").addEventListener("toggle", () => {
    if (!form.contains(document.activeElement)) form.elements.name.focus();
  });
`;

/**
 * Drawn in `currentColor`, it takes the muted color of the `.avatar` around it.
 */
const OTHER_ACCOUNT_ICON = `<svg width="20" height="20" viewBox="0 0 24 24" fill="none" stroke="currentColor"
  stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path
  d="M16 21v-2a4 4 0 0 0-4-4H6a4 4 0 0 0-4 4v2"/><circle cx="9" cy="7" r="4"/><path d="M19 8v6M22 11h-6"/></svg>`;

/**
 * It comes after `pageStyle`, so its rules win over equally specific ones there. The minimum
 * height of `#problem` keeps room for a line of text, so that the card hardly moves when a message
 * appears.
 */
const STYLE = `
  main { max-width: 448px; margin: 0 auto; padding: 32px 16px; }
  #problem { min-height: 20px; color: var(--bad); }
  .row {
    display: flex; align-items: center; gap: 12px; width: 100%; min-height: 64px; padding: 12px 16px;
    border: 0; background: none; color: inherit; font: inherit; text-align: left; cursor: pointer; list-style: none;
  }
  .row::-webkit-details-marker { display: none; }
  .person { border-bottom: 1px solid var(--line); }
  .row:hover, .row:active { background: var(--hover); }
  .row span span { display: block; overflow-wrap: anywhere; }
  .name { font-weight: 600; }
  .avatar {
    display: grid; place-items: center; flex: none; width: 40px; height: 40px; border-radius: 8px;
    background: var(--tile); color: var(--muted); font-size: 13px; font-weight: 600;
  }
  form { display: grid; gap: 16px; padding: 12px 16px 16px; }
`;
