import { useEffect, useState } from "react";
import { type DaneMunicipality, loadDaneMunicipalities } from "./municipalities";

export interface MunicipalityList {
  /** Empty until they are read, and where that fails. */
  municipalities: readonly DaneMunicipality[];
  isLoading: boolean;
  /** Why there are none. */
  error: string;
}

const LOADING: MunicipalityList = { municipalities: [], isLoading: true, error: "" };

/** For a screen where somebody chooses a city. */
export function useMunicipalities(): MunicipalityList {
  const [list, setList] = useState(LOADING);
  useEffect(() => {
    let isOpen = true;
    const show = (found: Partial<MunicipalityList>) => isOpen && setList({ ...LOADING, isLoading: false, ...found });
    loadDaneMunicipalities().then(
      (municipalities) => show({ municipalities }),
      ({ message }) => show({ error: message || "No se pudo cargar municipios DANE." }),
    );
    return () => {
      isOpen = false;
    };
  }, []);
  return list;
}
