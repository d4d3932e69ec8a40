import { useEffect, useState } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { type DaneMunicipality, loadDaneMunicipalities } from "./municipalities";

export interface MunicipalityList {
  municipalities: readonly DaneMunicipality[];
  isLoading: boolean;
  /** Why there are none; empty when there are. */
  error: string;
}

/** The list that carriers know places by. All screens share one. */
export function useMunicipalities(): MunicipalityList {
  const [list, setList] = useState<MunicipalityList>({ municipalities: [], isLoading: true, error: "" });
  useEffect(() => {
    let isShown = true;
    const show = (answer: Partial<MunicipalityList>) => {
      if (isShown) setList({ municipalities: [], error: "", ...answer, isLoading: false });
    };
    loadDaneMunicipalities().then(
      (municipalities) => show({ municipalities }),
      (error) => show({ error: firstText(toFields(error).message, "No se pudo cargar municipios DANE.") }),
    );
    return () => {
      isShown = false;
    };
  }, []);
  return list;
}
