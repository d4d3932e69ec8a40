import { roundTo } from "../../core/rules/rounding";
import { type GeoPoint, normalizeGeoPoint } from "../settings/location";
import { normalizePlusCodeText } from "./plusCodeText";

/**
 * Plus Codes name an area of the map by letters that can't be mistaken for each other. Ten digits are about 14 metres:
 *
 *   67 P4 C2 X2 + X2
 *   └┬┘└┬┘└┬┘└┬┘  └┬┘  each pair says a latitude and a longitude, twenty times finer than the one before it
 *   20° 1° …
 *
 * Whatever follows divides the area into four columns and five rows. A short code leaves out the first pairs: they are those of
 * the nearest place that has its end.
 */
const DIGITS = "23456789CFGHJMPQRVWX";
const SEPARATOR_AT = 8;
const PAIR_DIGITS = 10;
const MOST_DIGITS = 15;
const [GRID_COLUMNS, GRID_ROWS] = [4, 5];
/** Areas of ten digits in one degree. */
const AREAS_A_DEGREE = 8_000;

type Place = { latitude: number; longitude: number };

export interface PlusCodeResolution {
  valid: boolean;
  reason: "" | "required" | "invalid" | "reference_required";
  /** Whole, once it was found. */
  plusCode: string;
  center: Place | null;
}

/** The place of a code. A short one is looked for around the reference. */
export function resolvePlusCode(text: unknown, reference?: GeoPoint | null): PlusCodeResolution {
  const plusCode = normalizePlusCodeText(text);
  const refuse = (reason: PlusCodeResolution["reason"]) => ({ valid: false, reason, plusCode, center: null });
  if (!plusCode) return refuse("required");
  if (!isPlusCode(plusCode)) return refuse("invalid");
  const isShort = plusCode.indexOf("+") < SEPARATOR_AT;
  const around = isShort ? readPlace(reference) : null;
  if (isShort && !around) return refuse("reference_required");
  const whole = around ? completeCode(plusCode, around) : plusCode;
  if (!isOnMap(whole)) return refuse("invalid");
  const { latitude, longitude } = findCenter(whole);
  return {
    valid: true,
    reason: "",
    plusCode: whole,
    center: { latitude: roundTo(latitude, 7), longitude: roundTo(longitude, 7) },
  };
}

/** Ten digits. Empty for a place that isn't known. */
export function encodePlusCode(point: GeoPoint): string {
  const place = readPlace(point);
  if (!place) return "";
  const code = encode(place);
  return `${code.slice(0, SEPARATOR_AT)}+${code.slice(SEPARATOR_AT)}`;
}

function readPlace(point: GeoPoint | null | undefined): Place | null {
  const { latitude, longitude } = normalizeGeoPoint({ ...point });
  return latitude === null || longitude === null ? null : { latitude, longitude };
}

/** Whole codes may end in zeros before the "+", where a larger area is meant. */
function isPlusCode(text: string): boolean {
  const [before = "", after, ...more] = text.split("+");
  if (after === undefined || more.length > 0 || after.length === 1 || text === "+") return false;
  if (before.length > SEPARATOR_AT || before.length % 2 === 1) return false;
  const isLargeArea = before.length === SEPARATOR_AT && after === "" && /[^0](00)+$/.test(before);
  const digits = isLargeArea ? before.replace(/(00)+$/, "") : before + after;
  return [...digits].every((digit) => DIGITS.includes(digit));
}

/** The first pair has room for more degrees than there are. */
function isOnMap(code: string): boolean {
  return DIGITS.indexOf(code[0] ?? "") < 9 && DIGITS.indexOf(code[1] ?? "") < 18;
}

function encode({ latitude, longitude }: Place): string {
  const mostNorthern = 180 * AREAS_A_DEGREE - 1;
  let row = Math.min(mostNorthern, countAreas(latitude + 90));
  let column = countAreas((((longitude + 180) % 360) + 360) % 360);
  let code = "";
  for (let pair = 0; pair < PAIR_DIGITS / 2; pair++) {
    code = `${DIGITS[row % 20]}${DIGITS[column % 20]}${code}`;
    row = Math.floor(row / 20);
    column = Math.floor(column / 20);
  }
  return code;
}

/** A border that was written as a decimal may lie a hair before itself. */
const countAreas = (degrees: number): number => Math.floor(roundTo(degrees * AREAS_A_DEGREE, 6));

function findCenter(code: string): Place {
  const digits = code.replace(/[+0]/g, "").slice(0, MOST_DIGITS);
  const place = { latitude: -90, longitude: -180 };
  let [height, width] = [400, 400];
  for (let at = 0; at < digits.length; at += at < PAIR_DIGITS ? 2 : 1) {
    const [first, second] = [DIGITS.indexOf(digits[at] ?? ""), DIGITS.indexOf(digits[at + 1] ?? "")];
    const isPair = at < PAIR_DIGITS;
    height /= isPair ? 20 : GRID_ROWS;
    width /= isPair ? 20 : GRID_COLUMNS;
    place.latitude += height * (isPair ? first : Math.floor(first / GRID_COLUMNS));
    place.longitude += width * (isPair ? second : first % GRID_COLUMNS);
  }
  return { latitude: place.latitude + height / 2, longitude: place.longitude + width / 2 };
}

/** The nearest place to the reference whose code ends like this one. */
function completeCode(shortCode: string, reference: Place): string {
  const missing = SEPARATOR_AT - shortCode.indexOf("+");
  /** The distance between places with the same short code, in degrees. */
  const step = 20 ** (2 - missing / 2);
  const guess = findCenter(encode(reference).slice(0, missing) + shortCode);
  const latitude = approach(guess.latitude, reference.latitude, step);
  const nearest = {
    latitude: Math.abs(latitude) < 90 ? latitude : guess.latitude,
    longitude: approach(guess.longitude, reference.longitude, step),
  };
  return encode(nearest).slice(0, missing) + shortCode;
}

function approach(guess: number, reference: number, step: number): number {
  if (guess - reference > step / 2) return guess - step;
  return reference - guess > step / 2 ? guess + step : guess;
}
