import { toFields } from "../../core/rules/cloudValues";
import { asArray, slugify, toText } from "../../core/rules/text";

/** A Colombian municipality or larger village, with the code that carriers use for it. */
export interface DaneMunicipality {
  /** The code with eight digits, such as "05001000". */
  value: string;
  /** The city and the department, such as "MEDELLIN - ANTIOQUIA". */
  label: string;
  city: string;
  department: string;
  searchText: string;
}

type FetchFile = (address: string, options: RequestInit) => Promise<Response>;

let loading: Promise<DaneMunicipality[]> | undefined;

/** Loads the list once for all callers. After a failure it isn't tried again until the page is reloaded. */
export function loadDaneMunicipalities({ fetchImpl }: { fetchImpl?: FetchFile } = {}): Promise<DaneMunicipality[]> {
  loading ??= readFile(fetchImpl ?? fetch);
  return loading;
}

async function readFile(fetchFile: FetchFile): Promise<DaneMunicipality[]> {
  const failure = "No se pudo cargar la lista DANE de municipios.";
  const response = await fetchFile("/data/municipios-dane.json", { cache: "force-cache" }).catch(() => undefined);
  if (!response?.ok) throw new Error(failure);
  const entries: unknown = await response.json().catch(() => {
    throw new Error(failure);
  });
  return readMunicipalities(entries);
}

export const readMunicipalities = (entries: unknown): DaneMunicipality[] =>
  asArray(entries)
    .map(readMunicipality)
    .filter(({ value, city }) => value && city);

/** The capital's entry has no city, only a label. */
function readMunicipality(entry: unknown): DaneMunicipality {
  const fields = toFields(entry);
  const read = (name: keyof DaneMunicipality) => toText(fields[name]).trim();
  const [value, givenLabel] = [read("value"), read("label")];
  const parts = givenLabel.split(" - ");
  const city = read("city") || (parts.length > 1 ? parts.slice(0, -1).join(" - ") : givenLabel);
  const department = read("department") || parts.at(-1) || givenLabel;
  const label = givenLabel || `${city} - ${department}`;
  return { value, label, city, department, searchText: read("searchText") || fold(city, department, value, label) };
}

const fold = (...texts: string[]) => slugify(texts.join(" ")).replaceAll("-", " ");

/** Returns a key for comparing names: "Bogotá D.C." and "Bogota Distrito Capital" give the same one. */
const toCityKey = (name: string) => fold(name).replace(/ ?\b(d ?c|distrito capital)$/, "");

export function isSameDaneCity(name: string, other: string): boolean {
  const key = toCityKey(name);
  return key !== "" && key === toCityKey(other);
}

/** Lists the municipalities that contain every word of the query, in the list's order. */
export function searchDaneMunicipalities(
  municipalities: readonly DaneMunicipality[],
  query: string,
  limit = 8,
): DaneMunicipality[] {
  const words = fold(query).split(" ").filter(Boolean);
  const found: DaneMunicipality[] = [];
  for (const municipality of municipalities) {
    if (found.length >= limit) break;
    if (words.every((word) => municipality.searchText.includes(word))) found.push(municipality);
  }
  return found;
}

/**
 * Suggests municipalities of the given department. If none matches, it searches the whole country, since a warehouse
 * can move away.
 */
export function searchNearbyMunicipalities(
  municipalities: readonly DaneMunicipality[],
  { city, department }: Pick<DaneMunicipality, "city" | "department">,
): DaneMunicipality[] {
  const nearby = searchDaneMunicipalities(municipalities, `${city} ${department}`);
  return nearby.length ? nearby : rankDaneMunicipalities(municipalities, city, 8);
}

const { compare } = new Intl.Collator("es");

/** Lists the most likely municipality first: for "Cali" the city of that name comes before "Calima". */
export function rankDaneMunicipalities(
  municipalities: readonly DaneMunicipality[],
  query: string,
  limit = 12,
): DaneMunicipality[] {
  const wanted = fold(query);
  if (!wanted || limit <= 0) return [];
  return searchDaneMunicipalities(municipalities, query, municipalities.length)
    .map((municipality) => {
      const city = toCityKey(municipality.city);
      const department = fold(municipality.department);
      return { municipality, city, department, grade: gradeMatch(wanted, city, department, fold(municipality.label)) };
    })
    .sort((a, b) => a.grade - b.grade || compare(a.city, b.city) || compare(a.department, b.department))
    .slice(0, limit)
    .map(({ municipality }) => municipality);
}

function gradeMatch(wanted: string, city: string, department: string, label: string): number {
  const place = `${city} ${department}`;
  const beginsWord = (word: string) => ` ${place}`.includes(` ${word}`);
  const rules = [
    city === wanted,
    label === wanted || place === wanted,
    city.startsWith(wanted),
    label.startsWith(wanted),
    wanted.split(" ").every(beginsWord),
    city.includes(wanted),
  ];
  const grade = rules.indexOf(true);
  return grade < 0 ? rules.length : grade;
}

/** Returns the municipality with this code or name, or null when there could be several. */
export function findDaneMunicipality(
  municipalities: readonly DaneMunicipality[],
  { city = "", department = "", code = "" }: { city?: string; department?: string; code?: string },
): DaneMunicipality | null {
  const named = code.trim() && municipalities.find(({ value }) => value === code.trim());
  if (named) return named;
  const cityKey = toCityKey(city);
  if (!cityKey) return null;
  const candidates = municipalities.filter((municipality) => toCityKey(municipality.city) === cityKey);
  const wantedDepartment = fold(department);
  const inDepartment = (isMatch: (own: string) => boolean) =>
    wantedDepartment ? candidates.find((candidate) => isMatch(fold(candidate.department))) : undefined;
  const found =
    inDepartment((own) => own === wantedDepartment) ??
    inDepartment((own) => own.includes(wantedDepartment) || wantedDepartment.includes(own));
  if (found) return found;
  const [only, other] =
    candidates.length === 1 ? candidates : searchDaneMunicipalities(municipalities, `${city} ${department}`, 3);
  return only && !other ? only : null;
}
