/*
 * Shows a read-only summary of a parcel once its guide is made or on its way. The figures come
 * from one saved record, with the form and fixed defaults filling what it lacks. Whether the guide
 * is still awaited decides both the note at the top and the second button at the bottom: marking
 * it as made elsewhere, or printing it.
 */
import { PackageCheck } from "lucide-react";
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { firstText } from "../../core/rules/text";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { getQuoteCarrierBrand } from "../carrierBrands";
import { getEnvios99DeliveryType } from "../quotes/deliveryTypes";
import { smallestPackage } from "../quotes/quoteForm";
import { joinPlace } from "../quotes/values";
import { readFormPlace } from "./formPlaces";
import { type GuideState, manualCancelMessage } from "./guideState";
import { PanelNote, PanelSection } from "./PanelParts";
import type { ShippingPanelProps } from "./shippingPanelProps";

interface GuideViewProps extends ShippingPanelProps {
  guide: GuideState;
}

/** Shows the parcel of an order that has its guide, or will have it in a moment. Nothing can be changed any more. */
export function GuideView({ guide, ...props }: GuideViewProps) {
  const { form, quoteSnapshot, guideSnapshot } = props;
  // The first record that isn't null or undefined is used whole; the three are never merged. What
  // it lacks is filled from the form or a default, not from the next record.
  const quote = toFields(guide.savedShipment ?? quoteSnapshot ?? guideSnapshot);
  const request = toFields(quote.quoteRequest);
  // Each side falls back by itself. With a length of 20 in the request and a width of 15 only in
  // the form, the text starts with "20 x 15".
  const sides = (["largo", "ancho", "alto"] as const).map((side) =>
    firstText(request[side], form[side], smallestPackage[side]),
  );
  const view = useRef<HTMLDivElement>(null);
  // The number stands at the top, while the person who has just made the guide was far down among the offers.
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so no jump is seen. It runs on mount only:
    // when an awaited guide gets its number while this view stays open, the scroll position is
    // left alone. Without a surrounding scroll area nothing happens.
    view.current?.closest("[data-quorvi-modal-scroll-area]")?.scrollTo(0, 0);
  }, []);
  // The amounts are joined with ||, so a zero counts as missing: an estimated price of 0 beside a
  // charge of 9000 shows 9000. The buttons sit at the bottom even when the content is short,
  // because the column is at least as high as its container and their top margin takes up the
  // rest.
  return (
    <div ref={view} className="flex min-h-full flex-col gap-5">
      {guide.isAwaited ? <AwaitedGuide /> : <MadeGuide reference={guide.reference} />}
      <Facts title="Cotizacion usada">
        <Fact name="Transportadora">{getQuoteCarrierBrand(quote)?.label ?? "99Envios"}</Fact>
        <Fact name="Servicio">{firstText(quote.serviceName, quote.serviceId, "Servicio 99Envios")}</Fact>
        <Fact name="Costo envio">{formatMoney(quote.estimatedPrice || quote.shippingChargeAmount)}</Fact>
        <Fact name="Valor declarado">
          {formatMoney(quote.declaredValue || request.valorDeclarado || form.valorDeclarado)}
        </Fact>
      </Facts>
      <Facts title="Paquete">
        <Fact name="Peso">{firstText(request.peso, form.peso, smallestPackage.peso)} kg</Fact>
        <Fact name="Medidas">{sides.join(" x ")} cm</Fact>
        <Fact name="Entrega">
          {firstText(quote.deliveryTypeLabel, getEnvios99DeliveryType(form.deliveryType).label)}
        </Fact>
        <Fact name="Contiene">{firstText(request.diceContener, form.diceContener, "Productos")}</Fact>
      </Facts>
      <Facts title="Origen y destino">
        <Fact name="Origen" detail={form.origenAddress || "Direccion de origen guardada"}>
          {describePlace(props, "origen") || "Origen guardado"}
        </Fact>
        <Fact name="Destino" detail={form.destinoAddress || "Direccion de destino guardada"}>
          {describePlace(props, "destino") || "Destino guardado"}
        </Fact>
      </Facts>
      {Boolean(quote.cancelManualRequired) && (
        <PanelNote tone="warning">
          <p>{manualCancelMessage}</p>
        </PanelNote>
      )}
      <ModalActions className="mt-auto">
        <QuorviSecondaryButton onClick={props.onClosePanel}>Cerrar</QuorviSecondaryButton>
        {guide.isAwaited ? (
          <QuorviSecondaryButton onClick={props.onMarkGuideExternal} disabled={props.busy}>
            Guia generada fuera de Quorvi
          </QuorviSecondaryButton>
        ) : (
          <QuorviPrimaryButton onClick={props.onPrintGuide} disabled={!guide.reference}>
            Imprimir guia
          </QuorviPrimaryButton>
        )}
      </ModalActions>
    </div>
  );
}

/**
 * A guide can be made before its reference is known. The note then says that the reference is
 * pending, and the print button stays disabled for the same reason.
 */
function MadeGuide({ reference }: Pick<GuideState, "reference">) {
  return (
    <PanelNote
      tone="success"
      title={
        <span className="flex flex-wrap items-center gap-x-2">
          <PackageCheck size={18} aria-hidden />
          Guia 99Envios generada
          <span className="tabular-nums">{reference || "Referencia pendiente"}</span>
        </span>
      }
    >
      <p>
        Esta guia ya fue creada. Quorvi bloquea recotizacion y cambios para evitar duplicar guias o alterar el valor
        usado por 99Envios.
      </p>
    </PanelNote>
  );
}

/**
 * The status role lets screen readers announce this without moving the focus.
 */
function AwaitedGuide() {
  return (
    <PanelNote tone="info" role="status" title="La guía se está generando">
      <p>
        La solicitud quedó guardada y continuará aunque cierres esta ventana. Mientras tanto el envío no se puede
        cambiar.
      </p>
    </PanelNote>
  );
}

/**
 * Prefers the place's label and otherwise joins city and department. When the result is empty, the
 * caller shows its own text for a saved place.
 */
function describePlace({ form }: Pick<ShippingPanelProps, "form">, end: "origen" | "destino"): string {
  const { label, city, department } = readFormPlace(form, end);
  return label || joinPlace(city, department);
}

/**
 * The children have to be Fact elements, since a dl may hold only groups of dt and dd.
 */
function Facts({ title, children }: { title: string; children: ReactNode }) {
  return (
    <PanelSection title={title}>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-3 sm:grid-cols-4">{children}</dl>
    </PanelSection>
  );
}

/**
 * A fact with a detail takes two columns. That is the full width on a narrow screen and half of it
 * on a wider one, where origin and destination stand side by side.
 */
function Fact({ name, detail, children }: { name: string; detail?: string; children: ReactNode }) {
  return (
    <div className={`min-w-0 ${detail ? "col-span-2" : ""}`}>
      <dt className="text-muted text-small">{name}</dt>
      <dd className="font-medium tabular-nums">{children}</dd>
      {detail && <dd className="text-muted text-small">{detail}</dd>}
    </div>
  );
}
