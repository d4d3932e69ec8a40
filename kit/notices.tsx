import { useState } from "react";
import {
  clearGuideJobProgress,
  startGuideJobProgress,
  updateGuideJobProgress,
} from "../src/core/runtime/guideJobProgress";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../src/ui/controls/QuorviLoadingSpinner";
import { BlockingOverlay } from "../src/ui/feedback/BlockingOverlay";
import { BottomNotice, BottomNotices } from "../src/ui/feedback/BottomNotices";
import { CopyableOrderNumber, CopyableText } from "../src/ui/feedback/CopyableText";
import { GuidesPdfProgressToast } from "../src/ui/feedback/GuidesPdfProgressToast";
import type { Notification } from "../src/ui/feedback/notification";
import { ResponsiveNumber } from "../src/ui/feedback/ResponsiveNumber";
import { TopBanner } from "../src/ui/feedback/TopBanner";
import { WhatsAppLogoIcon } from "../src/ui/feedback/WhatsAppLogoIcon";
import { useLongPress } from "../src/ui/gestures/useLongPress";
import { RestaurantModuleLoading, ScreenLoading } from "../src/ui/ScreenLoading";
import { Section } from "./Section";

const NOTICES: { name: string; notice: Notification }[] = [
  { name: "Éxito", notice: { msg: "Venta guardada en este dispositivo." } },
  { name: "Error", notice: { msg: "No se pudo imprimir. Revisa la impresora.", type: "error" } },
  { name: "Con acción", notice: { msg: "Producto eliminado.", action: { label: "Deshacer", onClick: () => {} } } },
  {
    name: "Con acción y texto largo",
    notice: {
      msg: "Encargo terminado. El comprador paga el saldo al recibir.",
      action: { label: "DESHACER", onClick: () => {} },
    },
  },
];

function prepareGuides(): void {
  clearGuideJobProgress("kit");
  startGuideJobProgress("kit");
  updateGuideJobProgress("kit", { percent: 40, message: "Guía 4 de 10" });
}

export function Notices() {
  const [notice, setNotice] = useState<Notification | null>(null);
  const [isBlocked, setIsBlocked] = useState(false);
  const [isFileSaved, setIsFileSaved] = useState(false);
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
        <QuorviSecondaryButton onClick={prepareGuides}>PDF de guías</QuorviSecondaryButton>
        <QuorviSecondaryButton onClick={() => setIsFileSaved(true)}>Con varias acciones</QuorviSecondaryButton>
      </div>
      <ScreenLoading label="Cargando pedidos..." />
      <RestaurantModuleLoading />
      <GuidesPdfProgressToast />
      <TopBanner notification={notice} onClose={() => setNotice(null)} />
      {isFileSaved && (
        <BottomNotices>
          <BottomNotice title="PDF guardado en Descargas" details="Extracto.pdf" onClose={() => setIsFileSaved(false)}>
            <QuorviSecondaryButton>Abrir</QuorviSecondaryButton>
          </BottomNotice>
        </BottomNotices>
      )}
      {isBlocked && (
        <BlockingOverlay label="Procesando...">
          <QuorviLoadingSpinner />
        </BlockingOverlay>
      )}
    </Section>
  );
}

export function Texts() {
  const [answer, setAnswer] = useState("");
  return (
    <Section title="Textos">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <CopyableOrderNumber value="1042" className="font-semibold" showNotification={setAnswer} />
        <span className="flex items-center gap-1">
          <WhatsAppLogoIcon />
          <CopyableText value="300 123 4567" label="Teléfono" showCopyButton showNotification={setAnswer} />
        </span>
        <CopyableText className="text-muted" />
      </div>
      <output aria-label="Copiado" className="text-muted text-small">
        {answer}
      </output>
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
