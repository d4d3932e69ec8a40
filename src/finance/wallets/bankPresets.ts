/*
 * Keeps lists of banks for twelve countries, each bank with a colour and letters, and finds the
 * one that an account's name mentions. The country code chooses the list, with a general one for
 * other codes, and matchBankPreset searches it from the top. Names are folded first, so that case,
 * accents and punctuation don't matter. buildWalletIconLabel makes letters from any name without
 * looking at the banks.
 */
import { removeAccents, toLowerText, toText } from "../../core/rules/text";

/** The colour and letters by which people recognise a bank. */
export interface BankPreset {
  name: string;
  color: string;
  iconLabel: string;
  /** Other names that people use for it. */
  aliases: readonly string[];
}

const bank = (name: string, iconLabel: string, color: string, ...aliases: string[]): BankPreset => ({
  name,
  iconLabel,
  color,
  aliases,
});

/**
 * The order matters here and in the other lists, because the first match wins: "Nequi Davivienda"
 * is Nequi.
 */
export const colombianBankPresets: readonly BankPreset[] = [
  bank("Bancolombia", "B", "#facc15", "Bancolombia A la mano"),
  bank("Nequi", "NQ", "#6d28d9"),
  bank("Davivienda", "DV", "#dc2626"),
  bank("Banco de Bogotá", "BDB", "#1d4ed8", "Banco Bogota"),
  bank("BBVA Colombia", "BBVA", "#0f4c81", "BBVA"),
  bank("Daviplata", "DP", "#ef4444"),
  bank("Nu Colombia", "NU", "#7c3aed", "Nubank", "Nu"),
  bank("Banco Caja Social", "BCS", "#059669"),
];

/**
 * The keys are capitals, as getBankPresets looks them up. A Map finds only these keys, while a
 * plain object would also answer to inherited names such as "constructor".
 */
const BANK_PRESETS_BY_COUNTRY: ReadonlyMap<string, readonly BankPreset[]> = new Map(
  Object.entries({
    CO: colombianBankPresets,
    MX: [
      bank("BBVA México", "BBVA", "#0f4c81", "BBVA"),
      bank("Banorte", "BN", "#dc2626"),
      bank("Santander México", "SAN", "#e11d48", "Santander"),
      bank("Citibanamex", "CB", "#1d4ed8"),
      bank("Banco Azteca", "BA", "#15803d"),
      bank("Mercado Pago", "MP", "#0891b2"),
    ],
    AR: [
      bank("Banco Nación", "BNA", "#2563eb", "Banco Nacion"),
      bank("Banco Galicia", "GAL", "#f97316", "Galicia"),
      bank("Santander Argentina", "SAN", "#dc2626", "Santander Rio", "Santander"),
      bank("BBVA Argentina", "BBVA", "#0f4c81", "BBVA"),
      bank("Brubank", "BRU", "#7c3aed"),
      bank("Mercado Pago", "MP", "#0891b2"),
    ],
    CL: [
      bank("Banco de Chile", "BCH", "#1d4ed8"),
      bank("BancoEstado", "BE", "#ea580c"),
      bank("Santander Chile", "SAN", "#dc2626", "Santander"),
      bank("BCI", "BCI", "#ef4444"),
      bank("MACH", "MACH", "#7c3aed"),
    ],
    PE: [
      bank("BCP", "BCP", "#1d4ed8", "Banco de Credito del Peru"),
      bank("Interbank", "IBK", "#16a34a"),
      bank("BBVA Perú", "BBVA", "#0f4c81", "BBVA"),
      bank("Scotiabank Perú", "SCO", "#dc2626", "Scotiabank"),
      bank("Yape", "YAPE", "#7c3aed"),
      bank("Plin", "PLIN", "#0891b2"),
    ],
    EC: [
      bank("Banco Pichincha", "BP", "#facc15"),
      bank("Banco Guayaquil", "BG", "#dc2626"),
      bank("Produbanco", "PRO", "#15803d"),
      bank("Banco del Pacífico", "BDP", "#2563eb"),
    ],
    BR: [
      bank("Itaú", "ITAU", "#ea580c"),
      bank("Nubank", "NU", "#7c3aed"),
      bank("Bradesco", "BRA", "#e11d48"),
      bank("Banco do Brasil", "BB", "#eab308"),
      bank("Caixa", "CX", "#2563eb"),
      bank("PicPay", "PP", "#16a34a"),
    ],
    US: [
      bank("Chase", "CH", "#1d4ed8"),
      bank("Bank of America", "BOA", "#dc2626"),
      bank("Wells Fargo", "WF", "#b91c1c"),
      bank("Citi", "CITI", "#2563eb"),
      bank("Capital One", "C1", "#1e3a8a"),
      bank("Cash App", "$", "#16a34a"),
    ],
    ES: [
      bank("Santander", "SAN", "#dc2626"),
      bank("BBVA", "BBVA", "#0f4c81"),
      bank("CaixaBank", "CX", "#2563eb"),
      bank("Sabadell", "SAB", "#1d4ed8"),
      bank("Bankinter", "BKI", "#ea580c"),
      bank("Revolut", "REV", "#111827"),
    ],
    CA: [
      bank("RBC", "RBC", "#1d4ed8"),
      bank("TD Canada Trust", "TD", "#15803d", "TD Bank"),
      bank("Scotiabank", "SCO", "#dc2626"),
      bank("BMO", "BMO", "#2563eb"),
      bank("CIBC", "CIBC", "#b91c1c"),
    ],
    GB: [
      bank("Barclays", "BAR", "#0891b2"),
      bank("HSBC", "HSBC", "#dc2626"),
      bank("Lloyds", "LOY", "#15803d"),
      bank("NatWest", "NW", "#7c3aed"),
      bank("Monzo", "MON", "#111827"),
      bank("Revolut", "REV", "#111827"),
    ],
    VE: [
      bank("Banesco", "BAN", "#15803d"),
      bank("Mercantil", "MER", "#1d4ed8"),
      bank("Banco de Venezuela", "BDV", "#b91c1c"),
      bank("BBVA Provincial", "BBVA", "#0f4c81", "Provincial"),
    ],
  }),
);

/**
 * For countries without a list of their own, and for an empty code.
 */
const DEFAULT_BANK_PRESETS: readonly BankPreset[] = [
  bank("BBVA", "BBVA", "#0f4c81"),
  bank("Santander", "SAN", "#dc2626"),
  bank("HSBC", "HSBC", "#dc2626"),
  bank("Revolut", "REV", "#111827"),
  bank("Wise", "WISE", "#16a34a"),
  bank("PayPal", "PP", "#1d4ed8"),
  bank("Mercado Pago", "MP", "#0891b2"),
];

/**
 * Spaces and case don't matter: " mx " finds the list for MX. The same list object is returned
 * each time, not a copy.
 */
export function getBankPresets(countryCode: string): readonly BankPreset[] {
  const code = toText(countryCode).trim().toUpperCase();
  return BANK_PRESETS_BY_COUNTRY.get(code) ?? DEFAULT_BANK_PRESETS;
}

/**
 * Shorter names must be the whole account name, since a few letters turn up inside other words.
 * "Nu" is Nu Colombia, but "Menu" isn't.
 */
const SHORTEST_PART = 4;

/** Finds the bank that an account's name mentions: "Nequi ahorros" is Nequi. */
export function matchBankPreset(accountName: string, countryCode: string): BankPreset | null {
  const account = foldName(accountName);
  // A name of signs alone, such as "·", folds to nothing and can't mean a bank.
  if (!account) return null;
  // Compares one name or alias. "Mi Banco Bogotá" folds to "mi banco bogota", which doesn't
  // contain "banco de bogota" but does contain the alias "banco bogota". The text may also be part
  // of a longer word: "Citibank" contains "citi".
  const isMeant = (name: string) => {
    const known = foldName(name);
    return known === account || (known.length >= SHORTEST_PART && account.includes(known));
  };
  return getBankPresets(countryCode).find(({ name, aliases }) => [name, ...aliases].some(isMeant)) ?? null;
}

/** The initials of a name, or the beginning of a single word. */
export function buildWalletIconLabel(name: string): string {
  // "Banco de Bogotá" becomes BDB and "Nequi" becomes NEQU. An empty name gives one empty word,
  // and so BK.
  const words = foldName(name).split(" ");
  const letters = words.length > 1 ? words.map((word) => word.charAt(0)).join("") : (words[0] ?? "");
  return letters.slice(0, 4).toUpperCase() || "BK";
}

/**
 * Leaves lower-case letters and digits with single spaces between words: "Itaú - Ahorros" becomes
 * "itau ahorros". Splitting at a space is reliable only because of this.
 */
function foldName(name: string): string {
  return removeAccents(toLowerText(name))
    .replace(/[^a-z0-9]+/g, " ")
    .trim();
}
