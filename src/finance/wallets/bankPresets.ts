import { removeAccents, toLowerText } from "../../core/rules/text";

/** A bank as people know it by its colour and its letters. */
interface BankPreset {
  name: string;
  color: string;
  iconLabel: string;
  aliases?: readonly string[];
}

export const colombianBankPresets: readonly BankPreset[] = [
  { name: "Bancolombia", color: "#facc15", iconLabel: "B", aliases: ["Bancolombia A la mano"] },
  { name: "Nequi", color: "#6d28d9", iconLabel: "NQ" },
  { name: "Davivienda", color: "#dc2626", iconLabel: "DV" },
  { name: "Banco de Bogotá", color: "#1d4ed8", iconLabel: "BDB", aliases: ["Banco Bogota"] },
  { name: "BBVA Colombia", color: "#0f4c81", iconLabel: "BBVA", aliases: ["BBVA"] },
  { name: "Daviplata", color: "#ef4444", iconLabel: "DP" },
  { name: "Nu Colombia", color: "#7c3aed", iconLabel: "NU", aliases: ["Nubank", "Nu"] },
  { name: "Banco Caja Social", color: "#059669", iconLabel: "BCS" },
];

const SHORTEST_PART = 4;

/** The bank that an account's name speaks of: "Nequi ahorros" is Nequi's. */
export function matchBankPreset(accountName: string): BankPreset | undefined {
  const account = foldName(accountName);
  if (!account) return undefined;
  return colombianBankPresets.find(({ name, aliases = [] }) =>
    [name, ...aliases].map(foldName).some((bank) => {
      return bank === account || (bank.length >= SHORTEST_PART && account.includes(bank));
    }),
  );
}

/** The initials of a name, or the beginning of a single word. */
export function buildWalletIconLabel(name: string): string {
  const words = foldName(name).split(" ");
  const letters = words.length > 1 ? words.map((word) => word.charAt(0)).join("") : (words[0] ?? "");
  return letters.slice(0, 4).toUpperCase() || "BK";
}

function foldName(name: string): string {
  return removeAccents(toLowerText(name))
    .replace(/[^a-z0-9]+/g, " ")
    .trim();
}
