/*
 * Collects codes from two sources into one list: a camera dialog in three configurations, and a
 * scanner that types like a keyboard. A single state holds the chosen configuration, which both
 * opens the dialog and decides whether the keyboard hook is enabled. Both sources add through the
 * same function, so the output shows codes in the order in which they arrived.
 */
import { useState } from "react";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { BarcodeScannerModal, type BarcodeScannerModalProps } from "../src/ui/scanner/BarcodeScannerModal";
import { useKeyboardWedgeScanner } from "../src/ui/scanner/useKeyboardWedgeScanner";
import { Section } from "./Section";

const PRODUCTS = [
  { code: "7701234567897", productName: "Café de origen", variantName: "500 g", quantity: 12 },
  { code: "7709876543214", productName: "Chocolate de mesa", quantity: 0 },
];

/**
 * Each entry lists just the props in which it differs. The close and scan handlers are set after
 * these are spread, so an entry cannot replace them.
 */
const SCANNERS: { name: string; props: Partial<BarcodeScannerModalProps> }[] = [
  {
    name: "Código QR",
    props: {
      scanMode: "qr",
      title: "Escanea el QR de la tienda",
      hint: "Apunta la cámara al código.",
      manualPlaceholder: "Pega el código QR si lo necesitas",
      manualButtonLabel: "Usar código",
    },
  },
  { name: "Código de barras", props: { scanMode: "barcode" } },
  {
    name: "Varios códigos",
    props: {
      keepOpen: true,
      holdToScan: true,
      // The check for empty text is needed because every string includes the empty one, so all
      // products would be suggested before anything is typed. Only codes are searched: "7701"
      // finds the coffee, "770" finds both.
      getManualSuggestions: (text) => (text ? PRODUCTS.filter(({ code }) => code.includes(text)) : []),
    },
  },
];

export function Scanners() {
  const [open, setOpen] = useState<(typeof SCANNERS)[number]>();
  const [codes, setCodes] = useState<string[]>([]);
  const close = () => setOpen(undefined);
  // Appends to the latest list rather than to the one of this render, so codes that arrive in
  // quick succession are not lost. Repeated codes are kept.
  const add = (code: string) => setCodes((known) => [...known, code]);
  // The flag is true just while no dialog is open, which leaves typed input to the dialog as long
  // as it is shown.
  useKeyboardWedgeScanner(add, !open);
  return (
    <Section title="Escáner">
      <div className="grid grid-cols-2 gap-2">
        {SCANNERS.map((scanner) => (
          <QuorviSecondaryButton key={scanner.name} onClick={() => setOpen(scanner)}>
            {scanner.name}
          </QuorviSecondaryButton>
        ))}
      </div>
      <output aria-label="Códigos leídos" className="min-w-0 text-muted text-small">
        {codes.join(", ")}
      </output>
      {open && (
        <BarcodeScannerModal
          {...open.props}
          onClose={close}
          onScan={(code) => {
            add(code);
            // The code is recorded in either case. Without keepOpen, the first code also closes
            // the dialog; the third configuration stays open for more.
            if (!open.props.keepOpen) close();
          }}
        />
      )}
    </Section>
  );
}
