/*
 * Shows the answers that a buyer gave in a form, for a full order and for one without answers. A
 * button puts its order into the state, which opens the modal; closing it sets the state back to
 * null. Copying, sharing and the modal itself report through the same notice.
 */
import { useState } from "react";
import type { Fields } from "../src/core/rules/cloudValues";
import { createFormAnswerSharing } from "../src/orders/detail/formAnswerSharing";
import { OrderFormAnswersModal } from "../src/orders/detail/OrderFormAnswersModal";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { Section } from "./Section";

/**
 * The keys are also the button labels. The first order mixes a list, a text with a line break and
 * an empty answer; the second has only the id of its form.
 */
const ORDERS: Record<string, Fields> = {
  "Respuesta completa": {
    orderNumber: "10482",
    customerName: "María Fernanda Rodríguez de los Ángeles",
    customerPhone: "3001234567",
    customerDocument: "1020304050",
    customerEmail: "maria.fernanda.rodriguez.de.los.angeles@correo.test",
    customerAddress: "Calle 10 # 5-20, torre 3, apartamento 1204",
    customerCity: "Bogotá D.C.",
    formAnswers: [
      { id: "sabores", label: "¿Qué sabores quieres?", value: ["Coco", "Maracuyá", "Arequipe"] },
      { id: "mensaje", label: "Mensaje para la tarjeta", value: "Feliz cumpleaños, abuela.\nTe queremos mucho." },
      { id: "alergias", label: "¿Alguien tiene alergias?", value: "" },
    ],
  },
  "Sin respuestas": { publicFormId: "formulario-7" },
};

/** A buyer's answers to the store's form. */
export function FormAnswers() {
  // One value holds both the order and whether the modal is open, so it can't be open without a
  // record.
  const [record, setRecord] = useState<Fields | null>(null);
  const [notice, setNotice] = useState("");
  const { copyFormAnswerText, shareFormAnswerText } = createFormAnswerSharing(setNotice);
  return (
    <Section title="Respuestas del formulario">
      <div className="flex flex-wrap gap-2">
        {Object.entries(ORDERS).map(([name, order]) => (
          <QuorviSecondaryButton key={name} onClick={() => setRecord(order)}>
            {name}
          </QuorviSecondaryButton>
        ))}
      </div>
      <output className="text-muted">{notice}</output>
      <OrderFormAnswersModal
        record={record}
        isOpen={record !== null}
        onClose={() => setRecord(null)}
        onCopy={copyFormAnswerText}
        onShare={shareFormAnswerText}
        showNotification={setNotice}
      />
    </Section>
  );
}
