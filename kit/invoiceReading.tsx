import { type ChangeEvent, useState } from "react";
import { createInvoiceAnalyzer } from "../src/suppliers/invoiceReader/invoiceReader";
import { invoiceInputFormats } from "../src/suppliers/invoiceReader/limits";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { Labelled } from "./Labelled";
import { Section } from "./Section";

const analyzer = createInvoiceAnalyzer();

/** Shows what the reader finds in an invoice, to try one that was misread. */
export function InvoiceReading() {
  const [progress, setProgress] = useState("");
  const [result, setResult] = useState("");

  async function read({ target }: ChangeEvent<HTMLInputElement>) {
    const [file] = target.files ?? [];
    if (!file) return;
    setResult("");
    const onProgress = ({ label }: { label?: string }) => label && setProgress(label);
    const reading = analyzer.analyze(file, { onProgress });
    setResult(JSON.stringify(await reading.catch(({ message }: Error) => ({ error: message })), null, 2));
    setProgress("");
  }
  const prepare = async () => setProgress(JSON.stringify(await analyzer.prepareOfflineOcrAssets()));

  return (
    <Section title="Lectura de facturas">
      <input type="file" aria-label="Factura" accept={invoiceInputFormats.input} onChange={read} />
      <QuorviSecondaryButton onClick={prepare}>Preparar sin conexión</QuorviSecondaryButton>
      <Labelled text="Estado">
        <output className="text-small">{progress}</output>
      </Labelled>
      <Labelled text="Se leyó">
        <output className="max-h-96 overflow-auto whitespace-pre text-muted text-small">{result}</output>
      </Labelled>
    </Section>
  );
}
