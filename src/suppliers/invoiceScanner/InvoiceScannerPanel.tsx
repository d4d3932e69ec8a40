import { WifiOff } from "lucide-react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { useStepStart } from "../../ui/useStepStart";
import { AppliedStage } from "./AppliedStage";
import { AssociationStage } from "./application/AssociationStage";
import { InvoiceCaptureCard } from "./InvoiceCaptureCard";
import { OriginalsHistory } from "./originals/OriginalsHistory";
import { ReviewStage } from "./review/ReviewStage";
import { beginInvoiceReview } from "./review/reviewInvoice";
import { ScannerError } from "./ScannerError";
import type { InvoiceScannerPanelProps } from "./scannerPanel";
import { getScannerRights } from "./scannerRights";
import { getScannerStage, type ScannerStage } from "./scannerState";
import { invoiceScannerPanelWording } from "./scannerTexts";
import { type ScannerPartProps, useInvoiceScanner } from "./useInvoiceScanner";

/** Guides one invoice at a time from its file to its effect on the store. */
export default function InvoiceScannerPanel(shell: InvoiceScannerPanelProps) {
  const { accountOwnerUid, activeStoreId, actorProfile, profileInviteSessionId, restaurantMode } = shell;
  if (!getScannerRights(actorProfile, restaurantMode).openScanner) return <MissingRight />;
  // The key starts a new session for each store and person, so that nothing of the last invoice remains.
  const scope = [accountOwnerUid, activeStoreId, actorProfile?.id, profileInviteSessionId];
  return <ScannerSession key={scope.map((part = "") => part.trim()).join(":")} shell={shell} />;
}

function MissingRight() {
  return (
    <section className="flex flex-col gap-1 rounded-card border border-line bg-surface p-4">
      <h2 className="font-semibold">Permiso del escaner requerido</h2>
      <p className="text-muted">
        Tu perfil no puede consultar ni escanear facturas. Solicita el permiso Escanear y revisar facturas al
        propietario o administrador.
      </p>
    </section>
  );
}

function ScannerSession({ shell }: { shell: InvoiceScannerPanelProps }) {
  const { actorProfile, restaurantMode, isOnline } = shell;
  const scanner = useInvoiceScanner(shell);
  const stage = useStore(scanner.store, getScannerStage);
  const rights = getScannerRights(actorProfile, restaurantMode);
  const part = { scanner, shell, rights, texts: invoiceScannerPanelWording(restaurantMode) };
  const Stage = STAGES[stage];
  const { root, content } = useStepStart(stage);
  return (
    <div ref={root} className="@container flex scroll-mt-4 flex-col gap-4">
      {stage !== "applied" && rights.manageOriginals && <OriginalsHistory {...part} />}
      {stage !== "applied" && !isOnline && (
        <p className="flex items-center gap-2 rounded-control bg-warn-ground px-3 py-2 text-warn">
          <WifiOff size={18} aria-hidden className="shrink-0" />
          Modo sin conexion: puedes capturar y revisar.
        </p>
      )}
      {stage !== "applied" && <ScannerError {...part} />}
      <div ref={content} tabIndex={-1} className="flex flex-col gap-4 outline-none">
        <Stage {...part} />
      </div>
    </div>
  );
}

function CaptureStage({ scanner, shell }: ScannerPartProps) {
  const direction = useStore(scanner.store, (state) => state.direction);
  return (
    <InvoiceCaptureCard
      direction={direction}
      onDirectionChange={(chosen) => scanner.store.setState({ direction: chosen })}
      existingFingerprints={shell.existingFingerprints}
      onDraftReady={(draft) => beginInvoiceReview(scanner, draft)}
      restaurantMode={shell.restaurantMode}
    />
  );
}

const STAGES: Record<ScannerStage, (part: ScannerPartProps) => ReactNode> = {
  capture: CaptureStage,
  review: ReviewStage,
  association: AssociationStage,
  applied: AppliedStage,
};
