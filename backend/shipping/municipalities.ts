import list from "../../public/data/municipios-dane.json";
import {
  type DaneMunicipality,
  findDaneMunicipality,
  readMunicipalities,
} from "../../src/shipping/places/municipalities";

let municipalities: DaneMunicipality[] | undefined;

/** By the same list as the pages'. What they say of its code counts for nothing: carriers go by the code, people by the name. */
export function findMunicipality(place: { city: string; department: string }): DaneMunicipality | null {
  municipalities ??= readMunicipalities(list);
  return findDaneMunicipality(municipalities, place);
}
