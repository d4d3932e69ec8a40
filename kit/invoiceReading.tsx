import { type ChangeEvent, useRef, useState } from "react";
import { createInvoiceAnalyzer } from "../src/suppliers/invoiceReader/invoiceReader";
import { invoiceInputFormats } from "../src/suppliers/invoiceReader/limits";
import { Labelled } from "./Labelled";
import { Section } from "./Section";

const analyzer = createInvoiceAnalyzer();

/** What the reader makes of an invoice: try it with one that was misread. */
export function InvoiceReading() {
  const [progress, setProgress] = useState("");
  const [result, setResult] = useState("");
  const reading = useRef<AbortController>(null);

  async function read({ target }: ChangeEvent<HTMLInputElement>) {
    const [file] = target.files ?? [];
    if (!file) return;
    setResult("");
    reading.current = new AbortController();
    const { signal } = reading.current;
    const onProgress = ({ label }: { label?: string }) => label && setProgress(label);
    const found = await analyzer.analyze(file, { signal, onProgress }).catch((error: Error) => ({
      error: error.message,
    }));
    setProgress("");
    setResult(JSON.stringify(found, null, 2));
  }

  return (
    <Section title="Lectura de facturas">
      <input type="file" aria-label="Factura" accept={invoiceInputFormats.input} onChange={read} />
      <button type="button" className="self-start underline" onClick={() => reading.current?.abort()}>
        Cancelar lectura
      </button>
      <p role="status">{progress}</p>
      <Labelled text="Se leyó">
        <output className="max-h-96 overflow-auto whitespace-pre text-muted text-small">{result}</output>
      </Labelled>
    </Section>
  );
}
