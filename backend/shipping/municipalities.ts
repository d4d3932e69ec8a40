import { readFileSync } from "node:fs";
import { join } from "node:path";
import {
  type DaneMunicipality,
  findDaneMunicipality,
  readMunicipalities,
} from "../../src/shipping/places/municipalities";

const FILE = join(import.meta.dirname, "../../public/data/municipios-dane.json");

let municipalities: DaneMunicipality[] | undefined;

/** By the same list as the pages'. What they say of its code counts for nothing: carriers go by the code, people by the name. */
export function findMunicipality(place: { city: string; department: string }): DaneMunicipality | null {
  municipalities ??= readMunicipalities(JSON.parse(readFileSync(FILE, "utf8")));
  return findDaneMunicipality(municipalities, place);
}
