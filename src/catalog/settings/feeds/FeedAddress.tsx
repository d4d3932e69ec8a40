import { Download } from "lucide-react";
import { type ReactNode, useMemo } from "react";
import { CopyButton } from "../../../ui/controls/CopyButton";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import type { ShowNotification } from "../../../ui/feedback/notification";
import type { FeedBaseRow } from "../../feeds/feedRows";

interface FeedAddressProps {
  title: string;
  address: string;
  /** The products for the feed. Undefined until they are calculated. */
  rows: readonly FeedBaseRow[] | undefined;
  /** Says how many products the network gets, and why not all of them. */
  describeCount: (rows: readonly FeedBaseRow[]) => string;
  /** Saves the file on the device. Returns false if that isn't possible. */
  saveFile: (rows: readonly FeedBaseRow[]) => Promise<boolean>;
  showNotification: ShowNotification;
  /** Settings that only this feed has. */
  children?: ReactNode;
}

/** Shows the address from which a network loads the store's products, and what it will find there. */
export function FeedAddress(props: FeedAddressProps) {
  const { title, address, rows, describeCount, saveFile, showNotification, children } = props;
  // Counting goes through all products, so it isn't repeated for each letter that is typed nearby.
  const count = useMemo(() => rows && describeCount(rows), [rows, describeCount]);
  const download = async () => {
    const isSaved = await saveFile(rows ?? []).catch(() => false);
    if (!isSaved) showNotification("No se pudo guardar el archivo de prueba. Intenta de nuevo.", "error");
  };
  return (
    <div className="flex flex-col gap-3 rounded-control bg-surface-2 p-3">
      <div>
        <h4 className="font-medium">{title}</h4>
        <p className="wrap-anywhere font-mono text-small">{address}</p>
      </div>
      {children}
      <div className="flex flex-wrap gap-2">
        <CopyButton text={address} copiedLabel="Copiada">
          Copiar URL
        </CopyButton>
        <QuorviSecondaryButton icon={Download} disabled={!rows} onClick={download}>
          Descargar CSV de prueba
        </QuorviSecondaryButton>
      </div>
      <p role="status" className="text-muted text-small tabular-nums">
        {count ?? "Contando productos..."}
      </p>
    </div>
  );
}

/** Lists the steps that are left to do on the network's own pages. */
export function FeedSteps({ steps }: { steps: readonly string[] }) {
  return (
    <ol className="flex list-decimal flex-col gap-1 pl-5 text-small">
      {steps.map((step) => (
        <li key={step}>{step}</li>
      ))}
    </ol>
  );
}
