/*
 * Lets people create an account in the portal and sign in, and tells other pages who is visiting.
 * Both pages handle opening and sending in one function, since an opened page is a visit with an
 * empty form. Success stores a session row that maps a random id to an email address, and the id
 * goes back in the page's answer. The browser sends that id with later requests, and findVisitor
 * turns it into the address again.
 */
import { randomUUID } from "node:crypto";
import { isValidEmail } from "../../../../src/core/rules/text";
import type { Draft, RowReader } from "../../../draft";
import { escapeHtml } from "../../../pages";
import {
  addCarrierAccount,
  findCarrierAccount,
  hashCarrierPassword,
  isCarrierPassword,
  sampleAccount,
  sampleApiKey,
} from "../sampleAccounts";
import { writtenOutcomes } from "../sampleCarriers";
import { PORTAL_PATH, type PortalPage, type Visit, writeNotice } from "./page";

const SESSION_TABLE = "carrier-portal-sessions";
const SHORTEST_PASSWORD = 8;

/** Returns the email address of whoever is signed in. Empty for anybody else. */
export function findVisitor(reader: RowReader, session: string): string {
  // An empty id is not looked up, and an unknown one gives the empty text as well, so callers can
  // test the result as a yes or no.
  return session ? (reader.get<{ email: string }>(SESSION_TABLE, session)?.email ?? "") : "";
}

/**
 * Must run inside a database change, as it writes through the draft. The address is kept in lower
 * case, so the session holds the same one however it was typed.
 */
function beginSession(draft: Draft, email: string): string {
  const session = randomUUID();
  draft.set(SESSION_TABLE, session, { email: email.toLowerCase() });
  return session;
}

/** The page where people without an account create one, and read what they can try. */
export const startPage: PortalPage = {
  title: "99Envios",
  async open(visit) {
    // A form with fields means that somebody sent it. The session stays undefined unless the
    // account was created, and the same page is shown again with the notice on top.
    const { notice, session } = visit.form.size > 0 ? await createAccount(visit) : { notice: "" };
    const outcomes = Object.entries(writtenOutcomes).map(([text, outcome]) => {
      return `<dt>${escapeHtml(text)}</dt><dd>${OUTCOME_TEXTS[outcome]}</dd>`;
    });
    const html = `
      <h1>99Envios</h1>
      <p class="muted">En este equipo, este portal ocupa el lugar del verdadero: no mueve paquetes ni dinero.</p>
      ${notice}
      <section class="card padded">
        <h2>Cuenta de muestra</h2>
        <p>Conéctala en Quorvi, o entra con ella aquí.</p>
        <dl><dt>Correo</dt><dd><code>${sampleAccount.email}</code></dd>
        <dt>Contraseña</dt><dd><code>${sampleAccount.password}</code></dd>
        <dt>API key</dt><dd><code>${sampleApiKey}</code>, para los demás proveedores</dd></dl>
        <p><a href="${PORTAL_PATH}/login-top">Iniciar sesión</a></p>
      </section>
      <section class="card padded">
        <h2>Crear cuenta</h2>
        <form>
          <label>Correo <input name="email" type="email" autocomplete="username" maxlength="120" required></label>
          <label>Contraseña, de ${SHORTEST_PASSWORD} caracteres o más
            <input name="password" type="password" autocomplete="new-password" minlength="${SHORTEST_PASSWORD}" required></label>
          <button class="main-action">Crear cuenta</button>
        </form>
      </section>
      <section class="card padded">
        <h2>Para probar las guías</h2>
        <p>Una guía queda lista de inmediato, salvo que su observación diga:</p>
        <dl>${outcomes.join("")}</dl>
        <p>Cada vez que actualizas un envío en Quorvi, el paquete avanza un paso hasta quedar entregado.</p>
      </section>`;
    return { html, session };
  },
};

/**
 * Stands below the page that uses it, which works because the page reads it when it is opened,
 * after the whole module has loaded. Its texts go into the HTML unescaped, so they must stay plain
 * text or valid markup.
 */
const OUTCOME_TEXTS = {
  queued: "llega unos segundos después",
  "queued-then-failed": "queda en cola, y luego la transportadora no la genera",
  unconfirmed: "99Envios no confirma si la generó",
  refused: "la transportadora la rechaza",
};

async function createAccount({ database, form }: Visit): Promise<{ notice: string; session?: string }> {
  const [email, password] = [(form.get("email") ?? "").trim(), form.get("password") ?? ""];
  if (!isValidEmail(email)) return { notice: writeNotice("Escribe un correo válido.") };
  if (password.length < SHORTEST_PASSWORD) return { notice: writeNotice("La contraseña es muy corta.") };
  // Hashing is awaited before the change begins, because the change's function runs without
  // waiting for anything.
  const passwordHash = await hashCarrierPassword(password);
  return database.change((draft) => {
    if (findCarrierAccount(draft, email) || email.toLowerCase() === sampleAccount.email) {
      return { notice: writeNotice("Ya hay una cuenta con ese correo.") };
    }
    addCarrierAccount(draft, { email, passwordHash });
    const notice = writeNotice("Tu cuenta está lista. Vuelve a Quorvi y conéctala con este correo.", "good");
    // The session begins in the same change as the account, so a new member is signed in without
    // entering the password again.
    return { notice, session: beginSession(draft, email) };
  });
}

export const signInPage: PortalPage = {
  title: "Iniciar sesión",
  async open({ database, form }) {
    const [email, password] = [(form.get("email") ?? "").trim(), form.get("password") ?? ""];
    // Without an address the password check is skipped, which covers a page that is merely opened.
    if (email && (await isCarrierPassword(findCarrierAccount(database, email), email, password))) {
      const session = await database.change((draft) => beginSession(draft, email));
      // The HTML can be empty because the browser goes on to the next address instead of showing
      // it.
      return { html: "", session, next: `${PORTAL_PATH}/dashboard99` };
    }
    const html = `
      <h1>Iniciar sesión</h1>
      ${writeNotice(email && "El correo o la contraseña no son correctos.")}
      <form class="card padded">
        <label>Correo <input name="email" type="email" autocomplete="username" value="${escapeHtml(email)}" required></label>
        <label>Contraseña <input name="password" type="password" autocomplete="current-password" required></label>
        <button class="main-action">Entrar</button>
      </form>
      <p>¿No tienes cuenta? <a href="${PORTAL_PATH}">Créala aquí</a>. Allí está también la de muestra.</p>`;
    return { html };
  },
};
