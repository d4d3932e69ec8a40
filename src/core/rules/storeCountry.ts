/*
 * Builds the choice of countries and reads the country out of a store's record or a bare code. The
 * list is worked out once in Spanish while the module loads, and labels are looked up in it. Label
 * and Colombia check both go through the same normalization, so they agree on blanks, case and
 * missing values.
 */
import type { Language } from "../preferences/language";
import { toText } from "./text";

/** Where a store does business. Some features exist in Colombia only. */
const CODES =
  "AD AE AF AG AI AL AM AO AQ AR AS AT AU AW AX AZ BA BB BD BE BF BG BH BI BJ BL BM BN BO BQ BR BS BT BV BW BY BZ CA CC CD CF CG CH CI CK CL CM CN CO CR CU CV CW CX CY CZ DE DJ DK DM DO DZ EC EE EG EH ER ES ET FI FJ FK FM FO FR GA GB GD GE GF GG GH GI GL GM GN GP GQ GR GS GT GU GW GY HK HM HN HR HT HU ID IE IL IM IN IO IQ IR IS IT JE JM JO JP KE KG KH KI KM KN KP KR KW KY KZ LA LB LC LI LK LR LS LT LU LV LY MA MC MD ME MF MG MH MK ML MM MN MO MP MQ MR MS MT MU MV MW MX MY MZ NA NC NE NF NG NI NL NO NP NR NU NZ OM PA PE PF PG PH PK PL PM PN PR PS PT PW PY QA RE RO RS RU RW SA SB SC SD SE SG SH SI SJ SK SL SM SN SO SR SS ST SV SX SY SZ TC TD TF TG TH TJ TK TL TM TN TO TR TT TV TW TZ UA UG UM US UY UZ VA VC VE VG VI VN VU WF WS YE YT ZA ZM ZW".split(
    " ",
  );

const HOME = "CO";
const OTHER = { value: "XX", label: "Otro país" } as const;

/** For browsers that can't name countries. */
const FALLBACK_NAMES: Record<string, string> = {
  CO: "Colombia",
  US: "Estados Unidos",
  MX: "México",
  ES: "España",
  BR: "Brasil",
  AR: "Argentina",
  CL: "Chile",
  PE: "Perú",
  EC: "Ecuador",
  CA: "Canadá",
  GB: "Reino Unido",
};

interface StoreCountryOption {
  readonly value: string;
  readonly label: string;
}

type CountryHolder = { countryCode?: unknown; country?: unknown } | null | undefined;

export function getStoreCountryOptions(language: unknown): readonly StoreCountryOption[] {
  const locale: Language = language === "en" ? "en" : "es";
  const nameCountry = createCountryNamer(locale);
  const toOption = (value: string) => ({ value, label: nameCountry(value) });
  // Colombia is taken out here because it is put in front below; otherwise it would be listed
  // twice.
  const others = CODES.filter((code) => code !== HOME).map(toOption);
  return [toOption(HOME), ...others.sort((a, b) => a.label.localeCompare(b.label, locale)), OTHER];
}

function createCountryNamer(locale: Language): (code: string) => string {
  try {
    const names = new Intl.DisplayNames([locale], { type: "region" });
    // `of` throws at a malformed code, and the `try` no longer covers this later call. Pass only
    // codes from `CODES`, not stored ones.
    return (code) => names.of(code) ?? code;
  } catch {
    return (code) => FALLBACK_NAMES[code] ?? code;
  }
}

/**
 * Runs at load, so the constants it reads must stay above it.
 */
export const storeCountryOptions = getStoreCountryOptions("es");

/** A code that isn't in the list stays as it was stored. */
export function normalizeStoreCountryCode(codeOrStore: CountryHolder | string): string {
  const stored = typeof codeOrStore === "string" ? codeOrStore : readCountry(codeOrStore);
  // Blank or missing becomes CO, and " co " does too.
  return toText(stored).trim().toUpperCase() || HOME;
}

function readCountry(store: CountryHolder): unknown {
  const country = store?.country;
  const code = typeof country === "object" && country !== null && "code" in country ? country.code : country;
  // An empty `countryCode` gives way to `country`, which may be a code or an object that holds
  // one.
  return store?.countryCode || code;
}

export function getStoreCountryLabel(codeOrStore: CountryHolder | string = HOME): string {
  const code = normalizeStoreCountryCode(codeOrStore);
  // A stored "ZZ" isn't found, so its label is that of XX while the code itself remains "ZZ".
  return (storeCountryOptions.find(({ value }) => value === code) ?? OTHER).label;
}

export function isColombiaStore(codeOrStore: CountryHolder | string): boolean {
  return normalizeStoreCountryCode(codeOrStore) === HOME;
}
