/*
 * Lets the user choose cash on delivery and one of two insurances, with a help dialog for each
 * choice. The help table drives the section: its keys are the form fields to change, and its
 * titles label both the checkboxes and the dialog. The checked values live in the caller's form
 * and change through `onChange`; the component's own state is just the open help topic. Insurance
 * boxes are disabled until cash on delivery is on.
 */
import { CircleQuestionMark } from "lucide-react";
import { useState } from "react";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { Envios99QuoteForm } from "../../quotes/quoteForm";
import { PanelNote, PanelSection } from "../PanelParts";
import type { QuoteFormChange } from "../shippingPanelProps";

/**
 * Keys must be names of boolean fields in the quote form, and their order is the order on screen.
 * Adding an entry adds a checkbox, which is disabled without cash on delivery unless it is
 * `aplicaContrapago`.
 */
const envios99OptionHelp = {
  aplicaContrapago: {
    title: "Envio contra entrega",
    body: "Permite gestionar pedidos que el cliente paga al recibir. Ten en cuenta que tiempos, comisiones y disponibilidad dependen de 99Envios y de la transportadora seleccionada.",
  },
  seguro99: {
    title: "Seguro Anti-devolucion",
    body: "Este seguro ayuda a que no te cobren el valor completo del envio si el pedido es devuelto. En caso de devolucion, solo se cobra una tarifa pequena correspondiente al valor del seguro.",
  },
  seguro99plus: {
    title: "Seguro Anti-devolucion Plus",
    body: "Es una proteccion mas completa. Normalmente es un poco mas costosa que el seguro anti-devolucion. Si el pedido es devuelto, no pagas el envio ni el valor del seguro. Es decir, no pagas nada por devoluciones de pedidos que el cliente no recibe.",
  },
};

type Option = keyof typeof envios99OptionHelp;
/**
 * `Object.keys` is typed as plain strings, so the cast restores the field names needed to index
 * the form.
 */
const OPTIONS = Object.keys(envios99OptionHelp) as Option[];

interface OptionsSectionProps {
  form: Envios99QuoteForm;
  /** True for an order whose buyer owes nothing any more. */
  isPaid: boolean;
  onChange: QuoteFormChange;
}

export function OptionsSection({ form, isPaid, onChange }: OptionsSectionProps) {
  // Holds both which help is shown and whether the dialog is open; undefined means closed.
  const [helpTopic, setHelpTopic] = useState<Option>();
  const isCollected = form.aplicaContrapago;
  // Switches the rival insurance off before switching the chosen one on. With `seguro99plus` on,
  // ticking `seguro99` reports `seguro99plus` false, then `seguro99` true. Unticking reports one
  // change, so having no insurance is possible.
  const change = (option: Option, isOn: boolean) => {
    // A parcel can have only one of the two insurances.
    if (isOn && option === "seguro99") onChange("seguro99plus", false);
    if (isOn && option === "seguro99plus") onChange("seguro99", false);
    onChange(option, isOn);
  };
  return (
    <PanelSection title="Opciones">
      <div className="-my-1 grid sm:grid-cols-2 sm:gap-x-3">
        {OPTIONS.map((option) => (
          <div key={option} className="flex items-center justify-between gap-2">
            <QuorviCheckbox
              label={envios99OptionHelp[option].title}
              checked={form[option]}
              disabled={option !== "aplicaContrapago" && !isCollected}
              onChange={({ target }) => change(option, target.checked)}
            />
            <button
              type="button"
              aria-label={`Ver ayuda de ${envios99OptionHelp[option].title}`}
              onClick={() => setHelpTopic(option)}
              className="grid size-11 shrink-0 place-items-center rounded-full text-muted hover:text-ink"
            >
              <CircleQuestionMark size={18} strokeWidth={1.8} aria-hidden />
            </button>
          </div>
        ))}
      </div>
      {isCollected && isPaid && (
        <PanelNote tone="warning" role="status" title="Este pedido ya está pagado">
          <p>Contra entrega, la transportadora se lo cobrará otra vez al comprador.</p>
        </PanelNote>
      )}
      {!isCollected && (
        <p className="text-muted text-small">
          Los seguros de 99Envios solo aplican cuando activas envio contra entrega.
        </p>
      )}
      <OptionHelp topic={helpTopic} onClose={() => setHelpTopic(undefined)} />
    </PanelSection>
  );
}

/**
 * Stays rendered while closed, with `isOpen` controlling the modal, so the title and body have to
 * cope with an undefined topic.
 */
function OptionHelp({ topic, onClose }: { topic: Option | undefined; onClose: () => void }) {
  return (
    <QuorviModal
      isOpen={topic !== undefined}
      onClose={onClose}
      title={topic && envios99OptionHelp[topic].title}
      maxWidth="sm:max-w-sm"
      zIndex="z-[10020]"
      backLayerPriority={10_010}
    >
      <div className="grid gap-4">
        <p>{topic && envios99OptionHelp[topic].body}</p>
        <QuorviPrimaryButton onClick={onClose}>Entendido</QuorviPrimaryButton>
      </div>
    </QuorviModal>
  );
}
