import {
  accountTypes,
  type BrebKeyType,
  brebKeyTypeOptions,
  type HolderDocumentType,
  holderDocumentTypes,
} from "../../src/catalog/payments/transferMethods/transferMethod";
import { isValidEmail, sanitizeMultilineText, sanitizePlainText } from "../../src/core/rules/text";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import type { KeptTransferMethod, TransferNumber } from "./paymentAccounts";

const LONGEST_NAME = 80;
const LONGEST_INSTRUCTIONS = 500;

/** The form of each document's number, without the characters that people only use to group the digits. */
const DOCUMENTS: Record<HolderDocumentType, RegExp> = {
  CC: /^\d{4,11}$/,
  CE: /^\d{4,12}$/,
  NIT: /^\d{8,10}$/,
  Pasaporte: /^[a-z\d]{5,15}$/i,
};

const BREB_KEYS: Record<Exclude<BrebKeyType, "">, (key: string) => boolean> = {
  phone: (key) => /^3\d{9}$/.test(key),
  document: (key) => /^[a-z\d]{4,15}$/i.test(key),
  email: isValidEmail,
  alphanumeric: (key) => /^@[a-z\d]{3,20}$/i.test(key),
  merchant: (key) => /^\d{4,20}$/.test(key),
};

const ACCOUNT_NUMBER = /^\d{5,20}$/;

/**
 * Checks the account or key that a store's screen sends, and returns it as it is saved. An empty number keeps the saved
 * one, if that is of the same kind. Throws with what the store has to correct.
 */
export function readTransferMethod(
  sent: PlainRecord,
  kept: KeptTransferMethod | undefined,
  call: Pick<FunctionCall, "secrets" | "newId">,
): KeptTransferMethod {
  const isKey = sent.transferMethod === "breb";
  const method = {
    transferMethod: isKey ? ("breb" as const) : ("account" as const),
    bank: requireText(sent, "bank", "Escribe la entidad financiera."),
    accountType: accountTypes.find(({ value }) => value === sent.accountType)?.value ?? "savings",
    transferKeyType: isKey ? readKeyType(sent) : ("" as const),
    holderName: requireText(sent, "holderName", "Escribe el nombre del titular."),
    holderDocumentType: holderDocumentTypes.find((type) => type === sent.holderDocumentType) ?? "CC",
    instructions: sanitizeMultilineText(sent.instructions, LONGEST_INSTRUCTIONS),
    enabled: sent.enabled !== false,
    isDefault: sent.isDefault === true,
  };
  // Saved numbers are only decrypted when none was typed. So people can type them again when the server's current key
  // can't decrypt them.
  const keep = (name: TransferNumber) =>
    kept ? call.secrets.openRecord<TransferNumber>(kept.sealedNumbers)[name] : "";
  const hasSameKind =
    kept?.transferMethod === method.transferMethod && (!isKey || kept.transferKeyType === method.transferKeyType);
  const numbers: Record<TransferNumber, string> = {
    number: isKey ? "" : readNumberOf(sent, "number") || (hasSameKind ? keep("number") : ""),
    transferKey: isKey ? readKey(sent) || (hasSameKind ? keep("transferKey") : "") : "",
    holderDocument: readNumberOf(sent, "holderDocument") || keep("holderDocument"),
  };
  if (!isKey && !ACCOUNT_NUMBER.test(numbers.number)) throw refuse("Revisa el número de cuenta: solo lleva dígitos.");
  if (method.transferKeyType && !BREB_KEYS[method.transferKeyType](numbers.transferKey)) {
    throw refuse("Revisa la llave: no corresponde al tipo de llave que elegiste.");
  }
  if (!DOCUMENTS[method.holderDocumentType].test(numbers.holderDocument)) {
    throw refuse("Revisa el documento del titular.");
  }
  return {
    id: kept?.id ?? call.newId(),
    ...method,
    numberMasked: maskNumber(numbers.number),
    transferKeyMasked: maskNumber(numbers.transferKey),
    holderDocumentMasked: maskNumber(numbers.holderDocument),
    sealedNumbers: call.secrets.sealRecord(numbers),
  };
}

/** Masks a number as "••••5678", and an e-mail address as "ti••••@correo.com". Short ones are never shown in full. */
export function maskNumber(number: string): string {
  const [name = "", host] = number.split(/(?<=.)@/);
  if (host) return `${name.slice(0, Math.min(2, name.length / 2))}••••@${host}`;
  return number && `••••${number.slice(number.length < 8 ? -2 : -4)}`;
}

function readKeyType(sent: PlainRecord): Exclude<BrebKeyType, ""> {
  const type = brebKeyTypeOptions.find(({ value }) => value === sent.transferKeyType)?.value;
  if (!type) throw refuse("Elige el tipo de llave Bre-B.");
  return type;
}

const readNumberOf = (sent: PlainRecord, name: string) => readText(sent, name).replace(/[\s.-]/g, "");

/** Reads the key. E-mail addresses and alphanumeric keys keep their dots. */
const readKey = (sent: PlainRecord) =>
  ["email", "alphanumeric"].includes(readText(sent, "transferKeyType"))
    ? readText(sent, "transferKey")
    : readNumberOf(sent, "transferKey");

function requireText(sent: PlainRecord, name: string, message: string): string {
  const text = sanitizePlainText(sent[name], LONGEST_NAME);
  if (!text) throw refuse(message);
  return text;
}

const refuse = (message: string) => new ServiceError("INVALID_ARGUMENT", message);
