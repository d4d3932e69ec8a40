import { useEffect, useState } from "react";
import { loadFormCatalog, readFormCopy } from "./loadFormCatalog";

/**
 * Returns the form for this address. On a device that has opened it before, a copy is shown in the first frame, and
 * replaced when there is a newer one.
 */
export function useFormCatalog(routeId: string) {
  const [catalog, setCatalog] = useState(() => readFormCopy(routeId));
  const [run, setRun] = useState({ copy: catalog });
  const [isLoading, setIsLoading] = useState(!catalog);
  useEffect(() => {
    let isOpen = true;
    const follow = async () => {
      for await (const form of loadFormCatalog(routeId, run.copy)) {
        if (!isOpen) return;
        setCatalog(form);
        setIsLoading(false);
      }
      if (isOpen) setIsLoading(false);
    };
    void follow();
    return () => {
      isOpen = false;
    };
  }, [routeId, run]);
  const retry = () => {
    setIsLoading(true);
    setRun({ copy: undefined });
  };
  return { catalog, isLoading, retry };
}
