/*
 * Plays Meta's side on the local backend: a script for the store's page, the signup window, a list
 * of connected numbers, and a page for a single number. A request passes through one `handle`,
 * which picks the answer by path and by whether a form came with it. Pages are written straight
 * from the database, while signup answers and pressed buttons go through `changeAsInCloud`. The
 * buttons that `writeAccount` draws and the values that `changeAccount` understands have to match,
 * since the form's fields are all that links them.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { APPROVED_TEMPLATE } from "../../../src/integrations/whatsapp/notificationEvents";
import { changeAsInCloud } from "../../asInCloud";
import type { Database } from "../../database";
import type { Draft, RowReader, TableReader } from "../../draft";
import { ServiceError } from "../../errors";
import type { Exchange, Service } from "../../exchange";
import { escapeHtml, writeServicePage } from "../../pages";
import { ACCOUNT_TABLE, findAccount, listMessages, type MetaAccount, saveAccount } from "./accounts";
import { answerSignup, writeSignupForm } from "./signupPage";

/** The path above everything that the local backend simulates of Meta. The site has it too, in `metaSignup`. */
export const META_PATH = "/sample-meta";
const SCRIPT_PATH = `${META_PATH}/sdk.js`;
const SIGNUP_PATH = `${META_PATH}/signup`;
/**
 * With an empty id this gives the prefix that `handle` compares paths with, so links and routing
 * can't drift apart.
 */
const getNumberPath = (id: string) => `${META_PATH}/numeros/${id}`;

const service = {
  name: "WhatsApp de prueba",
  path: META_PATH,
  note: "Ocupa el lugar de Meta: ningún mensaje sale de este equipo.",
};

/** Serves Meta's script and its window, and for each number what its customers would read. */
export function createMetaPages(database: Database): Service {
  // Read once, when the service is created. An edit of the script shows up only after the service
  // is created again, even though `no-store` keeps browsers from holding on to an old answer.
  const script = readFileSync(join(import.meta.dirname, "sdk.js"));
  return {
    async handle(exchange) {
      const { path, method, url, response } = exchange;
      // Stays undefined unless the request is a POST, so the branches below also use it to tell a
      // submitted form from a visit.
      const form = method === "POST" ? await exchange.readForm() : undefined;
      const change = changeAsInCloud(database);
      // `/sample-meta/numeros/12` gives "12". Other paths, and the bare prefix, give an empty
      // string, which is falsy and so ends at the list of numbers in the last branch.
      const numberId = path.startsWith(getNumberPath("")) ? path.slice(getNumberPath("").length) : "";
      if (path === SCRIPT_PATH) {
        response.writeHead(200, { "Content-Type": "text/javascript; charset=utf-8", "Cache-Control": "no-store" });
        response.end(script);
      } else if (path === SIGNUP_PATH) {
        const opener = url.searchParams.get("opener") ?? "";
        // Answering saves an account, so it needs a draft; the empty form doesn't. The opener
        // comes from the query in both cases, because the form posts back to the same address.
        const html = form ? await change((draft) => answerSignup(draft, opener, form)) : writeSignupForm(opener);
        answerPage(exchange, "Conecta tu WhatsApp Business", html);
      } else if (numberId && form) {
        await change((draft) => changeAccount(draft, numberId, form));
        // Status 303 makes the browser fetch the same path with GET. Reloading the page then
        // doesn't send the form again, which would turn the switch back.
        response.writeHead(303, { Location: path }).end();
      } else if (numberId) {
        const account = requireAccount(database, numberId);
        answerPage(exchange, `${account.name}, +${account.phone}`, writeAccount(database, account));
      } else answerPage(exchange, "Números conectados", writeNumbers(database));
    },
  };
}

function answerPage(exchange: Exchange, title: string, html: string): void {
  exchange.answerPage(writeServicePage(service, title, html));
}

/**
 * Takes a database as well as a draft, so showing a number and changing it fail alike on an
 * unknown id. In `changeAccount` it throws before anything is saved.
 */
function requireAccount(reader: RowReader, numberId: string): MetaAccount {
  const account = findAccount(reader, numberId);
  if (!account) throw new ServiceError("NOT_FOUND", "Meta knows no such number.");
  return account;
}

function writeNumbers(reader: TableReader): string {
  const numbers = [...reader.rows<MetaAccount>(ACCOUNT_TABLE)].map(
    ([id, { name, phone }]) => `<li><a href="${getNumberPath(id)}">${escapeHtml(name)}</a><span>+${phone}</span></li>`,
  );
  if (numbers.length > 0) return `<ul class="card">${numbers.join("")}</ul>`;
  return "<p>Todavía no hay ninguno. Conecta una tienda en Quorvi, en Configuración de tienda, Notificaciones.</p>";
}

/** What can go wrong with a number. `name` is what the page sends when somebody presses the switch. */
const SWITCHES: { name: string; isGood: (account: MetaAccount) => boolean; good: string; bad: string }[] = [
  { name: "line", isGood: ({ isCutOff }) => !isCutOff, good: "Meta responde", bad: "Meta no responde" },
  { name: "payment", isGood: ({ canPay }) => canPay, good: "Tiene un medio de pago", bad: "No tiene un medio de pago" },
];

function writeAccount(reader: RowReader, account: MetaAccount): string {
  const switches = SWITCHES.map(({ name, isGood, good, bad }) => {
    // The first text says how things are now, the second what pressing leads to. With `isCutOff`
    // false, the row reads "Meta responde" and its button "Meta no responde".
    const [now, other] = isGood(account) ? [good, bad] : [bad, good];
    return `<li><span>${now}</span><button name="switch" value="${name}">${other}</button></li>`;
  });
  // Unlike the switches above, this one goes a single way: the button takes the permission back,
  // and once no marks are left the page draws an empty span in its place.
  const permission = account.tokenMarks.length > 0;
  const messages = listMessages(reader, account.phoneNumberId).map(
    ({ to, text }) => `<li><span>${escapeHtml(text)}</span><span class="muted">+${to}</span></li>`,
  );
  // The button sends the template's position in the list, not its name. That holds because
  // `changeAccount` maps the same list without reordering it.
  const templates = account.templates.map(({ name, languageCode, status }, position) => {
    const review = status === APPROVED_TEMPLATE ? "Rechazar" : "Aprobar";
    return `<li><span>${name} <span class="muted">${languageCode} · ${status}</span></span>
      <button name="template" value="${position}">${review}</button></li>`;
  });
  return `
    <h2>Lo que leerían sus clientes</h2>
    ${messages.length > 0 ? `<ul class="card">${messages.join("")}</ul>` : "<p>Todavía no hay mensajes.</p>"}
    <h2>Lo que puede fallar</h2>
    <form method="post"><ul class="card">${switches.join("")}
      <li><span>${permission ? "Quorvi tiene permiso" : "Quorvi no tiene permiso"}</span>
      ${permission ? `<button name="switch" value="permission">Retirar el permiso</button>` : "<span></span>"}</li></ul></form>
    <h2>Plantillas</h2>
    <form method="post"><ul class="card">${templates.join("")}</ul></form>`;
}

function changeAccount(draft: Draft, numberId: string, form: URLSearchParams): void {
  const account = requireAccount(draft, numberId);
  // -1 matches no index, so a form from the switches leaves all templates as they are.
  const position = form.has("template") ? Number(form.get("template")) : -1;
  // All three are worked out, but at most the one that the form names is applied. The first two
  // flip the saved state, not the state that the page showed, so two presses on an outdated page
  // cancel each other.
  const changes: Record<string, Partial<MetaAccount>> = {
    line: { isCutOff: !account.isCutOff },
    payment: { canPay: !account.canPay },
    permission: { tokenMarks: [] },
  };
  // With position 1, the second template changes and the others stay the same objects. An approved
  // one becomes "REJECTED"; whatever other status it had, it becomes approved.
  const templates = account.templates.map((template, index) => {
    if (index !== position) return template;
    return { ...template, status: template.status === APPROVED_TEMPLATE ? "REJECTED" : APPROVED_TEMPLATE };
  });
  // The chosen change is spread last so that it wins over the account's old value. A template's
  // form has no `switch`, and spreading the undefined that results adds nothing.
  saveAccount(draft, { ...account, templates, ...changes[form.get("switch") ?? ""] });
}
