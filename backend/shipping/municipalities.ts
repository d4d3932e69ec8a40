import list from "../../public/data/municipios-dane.json";
import {
  type DaneMunicipality,
  findDaneMunicipality,
  readMunicipalities,
} from "../../src/shipping/places/municipalities";

let municipalities: DaneMunicipality[] | undefined;

/**
 * Finds a municipality in the list that the pages use, too. A code that the pages send isn't used: carriers go by the
 * code, but people by the name.
 */
export function findMunicipality(place: { city: string; department: string }): DaneMunicipality | null {
  municipalities ??= readMunicipalities(list);
  return findDaneMunicipality(municipalities, place);
}
