import { useState } from "react";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../src/ui/controls/QuorviLoadingSpinner";
import { BlockingOverlay } from "../src/ui/feedback/BlockingOverlay";
import { ResponsiveNumber } from "../src/ui/feedback/ResponsiveNumber";
import { type Notification, TopBanner } from "../src/ui/feedback/TopBanner";
import { useLongPress } from "../src/ui/gestures/useLongPress";
import { RestaurantModuleLoading, ScreenLoading } from "../src/ui/ScreenLoading";
import { Section } from "./Section";

const NOTICES: { name: string; notice: Notification }[] = [
  { name: "Éxito", notice: { msg: "Venta guardada en este dispositivo." } },
  { name: "Error", notice: { msg: "No se pudo imprimir. Revisa la impresora.", type: "error" } },
  { name: "Con acción", notice: { msg: "Producto eliminado.", action: { label: "Deshacer", onClick: () => {} } } },
];

export function Notices() {
  const [notice, setNotice] = useState<Notification | null>(null);
  const [isBlocked, setIsBlocked] = useState(false);
  const block = () => {
    setIsBlocked(true);
    setTimeout(() => setIsBlocked(false), 1_200);
  };
  return (
    <Section title="Avisos">
      <div className="grid grid-cols-2 gap-2">
        {NOTICES.map(({ name, notice }) => (
          <QuorviSecondaryButton key={name} onClick={() => setNotice(notice)}>
            {name}
          </QuorviSecondaryButton>
        ))}
        <QuorviSecondaryButton onClick={block}>Bloqueo</QuorviSecondaryButton>
      </div>
      <ScreenLoading label="Cargando pedidos..." />
      <RestaurantModuleLoading />
      {notice && <TopBanner notification={notice} onClose={() => setNotice(null)} />}
      {isBlocked && (
        <BlockingOverlay label="Procesando...">
          <QuorviLoadingSpinner />
        </BlockingOverlay>
      )}
    </Section>
  );
}

export function Texts() {
  return (
    <Section title="Textos">
      {["$ 75.694", "$ 1.275.694.000", "$ 128.275.694.000.000"].map((amount) => (
        <ResponsiveNumber key={amount} value={amount} align="left" className="font-bold text-amount" />
      ))}
    </Section>
  );
}

const ROWS = ["Café de origen", "Pan campesino", "Chocolate de mesa"];

export function LongPressRows() {
  const [lastEvent, setLastEvent] = useState("");
  const { getLongPressProps } = useLongPress({
    onLongPress: ({ context }) => setLastEvent(`mantenido: ${context.id}`),
  });
  return (
    <Section title="Mantener pulsado">
      <ul className="flex flex-col gap-2">
        {ROWS.map((name) => (
          <li key={name} {...getLongPressProps({ id: name })} className="rounded-control border border-line">
            <button
              type="button"
              onClick={() => setLastEvent(`tocado: ${name}`)}
              className="min-h-11 w-full px-3 text-left"
            >
              {name}
            </button>
          </li>
        ))}
      </ul>
      <output aria-label="Último gesto" className="text-muted text-small">
        {lastEvent}
      </output>
    </Section>
  );
}
