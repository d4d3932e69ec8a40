import { digitsOnly, sanitizePlainText } from "../../../src/core/rules/text";
import { normalizeWhatsAppNumber } from "../../../src/core/rules/whatsApp";
import type { Draft } from "../../draft";
import { refuse } from "../../errors";
import { escapeHtml } from "../../pages";
import { allowQuorvi } from "./accounts";

const LONGEST_NAME = 60;
/** How long the window stays open, so that the page behind it can first read what it was told. */
const CLOSE_MS = 100;

/**
 * What the page is told, and in which order. Meta's real window sends the account and the code in any order, and
 * sometimes only one of them.
 */
const ORDERS = {
  accountFirst: "Primero la cuenta, luego el código",
  codeFirst: "Primero el código, luego la cuenta",
  withoutCode: "Sólo la cuenta: Meta no entrega el código",
};

/** Writes Meta's window, where a shopkeeper chooses the store's number. */
export function writeSignupForm(opener: string): string {
  const orders = Object.entries(ORDERS).map(([value, label]) => `<option value="${value}">${label}</option>`);
  return `
    <p>Quorvi podrá enviar avisos de pedidos con este número. Nadie recibe nada: los mensajes se quedan en este equipo.</p>
    <form method="post" class="card padded">
      <label>Nombre del negocio<input name="name" required maxlength="${LONGEST_NAME}" value="La Esquina"></label>
      <label>Número de WhatsApp Business<input name="phone" type="tel" required value="300 555 0101"></label>
      <label>Lo que llega a Quorvi<select name="order">${orders.join("")}</select></label>
      <button class="main-action" name="answer" value="yes">Conectar</button>
      <button name="answer" value="no" formnovalidate>Cancelar</button>
    </form>
    <p class="muted">Para ${escapeHtml(opener)}</p>`;
}

/** Tells the page that opened the window what was chosen, and closes the window. */
export function answerSignup(draft: Draft, opener: string, form: URLSearchParams): string {
  const tell = (event: string, data: object) => JSON.stringify({ type: "WA_EMBEDDED_SIGNUP", event, data });
  if (form.get("answer") !== "yes")
    return writeMessages(opener, [tell("CANCEL", { current_step: "PHONE_NUMBER_SETUP" })]);
  const phone = digitsOnly(normalizeWhatsAppNumber(form.get("phone")));
  if (!phone) throw refuse("Escribe un número de WhatsApp.");
  const name = `${sanitizePlainText(form.get("name"), LONGEST_NAME) || "Negocio"} (de prueba)`;
  const { code, wabaId, phoneNumberId } = allowQuorvi(draft, { name, phone });
  const account = tell("FINISH", { waba_id: wabaId, phone_number_id: phoneNumberId });
  const login = { type: "played-login", code };
  const order = form.get("order");
  if (order === "withoutCode") return writeMessages(opener, [account]);
  return writeMessages(opener, order === "codeFirst" ? [login, account] : [account, login]);
}

function writeMessages(opener: string, messages: (object | string)[]): string {
  const write = (value: unknown) => JSON.stringify(value).replaceAll("<", "\\u003c");
  return `<p>Ya puedes cerrar esta ventana.</p><script>
    for (const message of ${write(messages)}) window.opener?.postMessage(message, ${write(opener)});
    setTimeout(() => window.close(), ${CLOSE_MS});
  </script>`;
}
