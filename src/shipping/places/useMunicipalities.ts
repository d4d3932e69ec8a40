/*
 * Turns the shared promise of the list into React state: loading and empty at first, then either
 * the municipalities or an error text.
 */
import { useEffect, useState } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { type DaneMunicipality, loadDaneMunicipalities } from "./municipalities";

export interface MunicipalityList {
  municipalities: readonly DaneMunicipality[];
  isLoading: boolean;
  /** Why the list couldn't be loaded. Empty otherwise. */
  error: string;
}

/** Returns the list of municipalities that carriers know. All screens share it. */
export function useMunicipalities(): MunicipalityList {
  const [list, setList] = useState<MunicipalityList>({ municipalities: [], isLoading: true, error: "" });
  useEffect(() => {
    let isShown = true;
    const show = (answer: Partial<MunicipalityList>) => {
      // The defaults come before the answer, so an error leaves the list empty.
      if (isShown) setList({ municipalities: [], error: "", ...answer, isLoading: false });
    };
    loadDaneMunicipalities().then(
      (municipalities) => show({ municipalities }),
      (error) => show({ error: firstText(toFields(error).message, "No se pudo cargar municipios DANE.") }),
    );
    // The load can't be cancelled, as other screens may wait for it, so a late answer is just
    // ignored.
    return () => {
      isShown = false;
    };
  }, []);
  return list;
}
