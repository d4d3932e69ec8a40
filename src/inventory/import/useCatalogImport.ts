import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { type CatalogImport, type CatalogImportShell, createCatalogImport } from "./catalogImport";

/** Keeps one import for as long as its screen is open. */
export function useCatalogImport(shell: CatalogImportShell): CatalogImport {
  const newest = useRef(shell);
  const [panel] = useState(() => createCatalogImport(() => newest.current));
  useLayoutEffect(() => {
    newest.current = shell;
  });
  useEffect(() => panel.open(), [panel]);
  return panel;
}
