import { createHash } from "node:crypto";
import { APPROVED_TEMPLATE } from "../../../src/integrations/whatsapp/notificationEvents";
import type { WhatsappMessageTemplate } from "../../../src/integrations/whatsapp/whatsappRecords";
import { addTime } from "../../chance";
import type { Draft, RowReader } from "../../draft";
import { refuse, ServiceError } from "../../errors";
import type { WhatsappAccess, WhatsappAccount, WhatsappMessage, WhatsappNumber } from "../../services/whatsapp";
import { PERMISSION_LOST } from "../connections";

/**
 * A business with a number at WhatsApp, at the Meta that the local backend simulates. Quorvi's functions know only what
 * they ask there with a token, and nothing that they send leaves this machine.
 */
export interface MetaAccount {
  wabaId: string;
  phoneNumberId: string;
  name: string;
  phone: string;
  templates: MetaTemplate[];
  /** Marks of the tokens that were given away for the number. Empty once the business has taken back its permission. */
  tokenMarks: string[];
  isCutOff: boolean;
  /** True if the business has a way to pay. Meta charges for each notice. */
  canPay: boolean;
}

export interface MetaTemplate extends WhatsappMessageTemplate {
  body: string;
}

/** A message as somebody would read it on their phone. */
export interface MetaMessage {
  phoneNumberId: string;
  to: string;
  text: string;
  createdAt: string;
}

export const ACCOUNT_TABLE = "meta-numbers";
const CODE_TABLE = "meta-codes";
const MESSAGE_TABLE = "meta-messages";
const CODE_MS = 10 * 60_000;
const KEPT_MS = 7 * 24 * 60 * 60_000;
const MOST_MESSAGES = 30;

const template = (name: string, body: string, status = APPROVED_TEMPLATE, languageCode = "es_CO"): MetaTemplate => ({
  name,
  languageCode,
  status,
  bodyParameterCount: new Set(body.match(/\{\{\d+\}\}/g)).size,
  body,
});

const firstTemplates = [
  template("pedido_recibido", "Recibimos tu pedido {{1}}."),
  template("pedido_recibido", "We have your order {{1}}.", APPROVED_TEMPLATE, "en_US"),
  template("pago_confirmado", "Confirmamos el pago de tu pedido {{1}}."),
  template("pedido_listo", "Tu pedido {{1}} está listo."),
  template("pedido_enviado", "Tu pedido {{1}} va en camino."),
  template("estado_encargo", "Tu encargo {{1}} cambió de estado: {{2}}.", "PENDING"),
];

export const findAccount = (reader: RowReader, phoneNumberId: string): MetaAccount | undefined =>
  reader.get<MetaAccount>(ACCOUNT_TABLE, phoneNumberId);

export function saveAccount(draft: Draft, account: MetaAccount): void {
  draft.set(ACCOUNT_TABLE, account.phoneNumberId, account);
}

/**
 * Records that a business allows Quorvi to write in its name. Returns the code for a token, and the number that it is
 * for.
 */
export function allowQuorvi(draft: Draft, { name, phone }: { name: string; phone: string }) {
  const phoneNumberId = `1${phone}`;
  const known = findAccount(draft, phoneNumberId);
  const wabaId = `2${phone}`;
  const opened = {
    wabaId,
    phoneNumberId,
    phone,
    templates: firstTemplates,
    tokenMarks: [],
    isCutOff: false,
    canPay: true,
  };
  saveAccount(draft, { ...(known ?? opened), name });
  const code = draft.draw(24).toString("base64url");
  draft.set(CODE_TABLE, mark(code), { phoneNumberId }, { until: addTime(draft.now, CODE_MS) });
  return { code, wabaId, phoneNumberId };
}

/** Exchanges a code for a token. A code works once, and only for its own number. */
export function exchangeCode(draft: Draft, code: string, chosen: WhatsappNumber) {
  const known = draft.get<{ phoneNumberId: string }>(CODE_TABLE, mark(code));
  const account = known && findAccount(draft, known.phoneNumberId);
  if (!account || account.phoneNumberId !== chosen.phoneNumberId || account.wabaId !== chosen.wabaId) {
    throw refuse("Meta no reconoce esta autorización. Conecta la cuenta otra vez.");
  }
  requireLine(account);
  draft.delete(CODE_TABLE, mark(code));
  const token = draft.draw(32).toString("base64url");
  saveAccount(draft, { ...account, tokenMarks: [...account.tokenMarks, mark(token)] });
  return { account: toWhatsappAccount(account), token };
}

/** Returns what Quorvi may know of an account. */
export function toWhatsappAccount({ wabaId, phoneNumberId, name, phone, templates }: MetaAccount): WhatsappAccount {
  const approvals = templates.map(({ body, ...template }) => template);
  return { wabaId, phoneNumberId, name, phone, qualityRating: "GREEN", webhookSubscribed: true, templates: approvals };
}

/** Returns a number's account to whoever shows its token. */
export function askAccount(reader: RowReader, { phoneNumberId, token }: WhatsappAccess): MetaAccount {
  const account = findAccount(reader, phoneNumberId);
  if (account) requireLine(account);
  if (account?.tokenMarks.includes(mark(token))) return account;
  throw new ServiceError(
    "FAILED_PRECONDITION",
    "Meta ya no reconoce el permiso de Quorvi. Desconecta la cuenta y conéctala otra vez.",
    {
      reason: PERMISSION_LOST,
    },
  );
}

function requireLine({ isCutOff }: MetaAccount): void {
  if (isCutOff)
    throw new ServiceError("UNAVAILABLE", "Meta no responde en este momento. Intenta de nuevo en unos minutos.");
}

export function forgetToken(draft: Draft, account: MetaAccount, token: string): void {
  saveAccount(draft, { ...account, tokenMarks: account.tokenMarks.filter((known) => known !== mark(token)) });
}

/** Sends a message, or refuses what Meta wouldn't send. */
export function sendMessage(draft: Draft, account: MetaAccount, { to, template, parameters }: WhatsappMessage): void {
  if (!account.canPay) throw refuse("La cuenta de WhatsApp Business no tiene un medio de pago en Meta.");
  const { name, languageCode } = template;
  const approved = account.templates.find((one) => one.name === name && one.languageCode === languageCode);
  if (approved?.status !== APPROVED_TEMPLATE) throw refuse(`Meta no tiene aprobada la plantilla "${name}".`);
  if (approved.bodyParameterCount !== parameters.length) throw refuse(`La plantilla "${name}" pide otros datos.`);
  const text = approved.body.replace(/\{\{(\d+)\}\}/g, (_, position) => parameters[Number(position) - 1] ?? "");
  const message: MetaMessage = { phoneNumberId: account.phoneNumberId, to, text, createdAt: draft.now };
  draft.set(MESSAGE_TABLE, draft.newId(), message, { until: addTime(draft.now, KEPT_MS) });
}

export const listMessages = (reader: RowReader, phoneNumberId: string): MetaMessage[] =>
  reader
    .findPage<MetaMessage>(MESSAGE_TABLE, { phoneNumberId }, { newestBy: "createdAt", limit: MOST_MESSAGES })
    .map(([, message]) => message);

const mark = (secret: string) => createHash("sha256").update(secret).digest("base64url");
