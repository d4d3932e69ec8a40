/*
 * Reads a chosen file with the importer for its type and prints the outcome as JSON. Progress
 * arrives through a callback during the reading, and the result replaces the emptied text at the
 * end.
 */
import { type ChangeEvent, useState } from "react";
import type { CatalogImportProgress } from "../src/inventory/import/importResult";
import { importCatalogPdf } from "../src/inventory/import/readPdf";
import { importCatalogPhoto } from "../src/inventory/import/readPhoto";
import { Labelled } from "./Labelled";
import { Section } from "./Section";

/** Shows what the readers find in a menu or a price list, to try one that was misread. */
export function CatalogReading() {
  const [progress, setProgress] = useState<CatalogImportProgress>();
  const [result, setResult] = useState("");

  async function read({ target }: ChangeEvent<HTMLInputElement>) {
    const [file] = target.files ?? [];
    // Without a chosen file the earlier result stays in view.
    if (!file) return;
    setResult("");
    // Whatever isn't an image goes to the PDF reader, including a file whose type the browser
    // doesn't know.
    const importCatalog = file.type.startsWith("image/") ? importCatalogPhoto : importCatalogPdf;
    const reading = importCatalog(file, setProgress);
    // A rejected reading is printed as an object with its message, in the same place as a result.
    setResult(JSON.stringify(await reading.catch(({ message }: Error) => ({ error: message })), null, 2));
  }

  return (
    <Section title="Lectura de catálogos y menús">
      <input type="file" aria-label="Catálogo o menú" onChange={read} />
      <Labelled text="Avance">
        <output className="text-small">
          {progress && `${progress.label} (${progress.current} / ${progress.total})`}
        </output>
      </Labelled>
      <Labelled text="Se leyó">
        <output className="max-h-96 overflow-auto whitespace-pre text-muted text-small">{result}</output>
      </Labelled>
    </Section>
  );
}
