/*
 * Shows the app's controls in four sections: buttons, fields, numbers with dates, and choices.
 * Each section keeps its own state and passes it to the controls that need it, while others get
 * fixed values to show a state such as disabled, loading or wrong. Several sections print their
 * values in an `output` with a label, where the effect of a control can be read. Nothing is
 * stored, so a reload restores the initial values.
 */
import { Check, Package, Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { BoundedNumberField } from "../src/ui/controls/BoundedNumberField";
import { QuorviBufferedTextarea } from "../src/ui/controls/QuorviBufferedTextarea";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviDateField } from "../src/ui/controls/QuorviDateField";
import { QuorviDateTimeField, QuorviTextArea, QuorviTextField } from "../src/ui/controls/QuorviFields";
import { QuorviNumberInput } from "../src/ui/controls/QuorviNumberInput";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviNativeSelect, QuorviSelect } from "../src/ui/controls/QuorviSelect";
import { QuorviStatusBadge } from "../src/ui/controls/QuorviStatusBadge";
import { QuorviCheckbox, QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { UnitStepper } from "../src/ui/controls/UnitStepper";
import { Labelled } from "./Labelled";
import { Section } from "./Section";

/**
 * Stands for the time a save takes.
 */
const pause = () => new Promise((resolve) => setTimeout(resolve, 1_200));

export function MainButtons() {
  const [count, setCount] = useState(0);
  // Counts before the wait, so a second press that gets through during the 1.2 seconds shows at
  // once as 2. The updater form keeps both presses counted even if they come from the same render.
  // The returned promise lets a button know when the save ends.
  const save = async () => {
    setCount((current) => current + 1);
    await pause();
  };
  // Both kinds of button appear side by side in the same states. Only the first two save; the
  // others have no handler and are there for their looks.
  return (
    <Section title="Botones">
      <div className="grid grid-cols-2 gap-2">
        <QuorviPrimaryButton icon={Check} onClick={save}>
          Guardar
        </QuorviPrimaryButton>
        <QuorviSecondaryButton onClick={save}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton loading>Guardar</QuorviPrimaryButton>
        <QuorviSecondaryButton loading>Actualizar</QuorviSecondaryButton>
        <QuorviPrimaryButton disabled>Guardar</QuorviPrimaryButton>
        <QuorviSecondaryButton disabled>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton className="bg-bad" icon={Trash2}>
          Eliminar
        </QuorviPrimaryButton>
        <QuorviSecondaryButton icon={Plus}>Agregar</QuorviSecondaryButton>
      </div>
      <output aria-label="Veces guardado" className="text-muted text-small">
        {count}
      </output>
    </Section>
  );
}

export function Fields() {
  // Only the long note is held in state. The other fields start from a `defaultValue` or empty and
  // keep what is typed themselves.
  const [note, setNote] = useState("");
  // The output shows what the buffered text area has reported through `onChange`, which makes any
  // delay between typing and reporting visible.
  return (
    <Section title="Campos">
      <QuorviTextField
        id="kit-name"
        label="Nombre"
        placeholder="Café de origen 500 g"
        hint="Como lo ve el comprador."
      />
      <QuorviTextField id="kit-code" label="Código" defaultValue="77" error="Faltan números en el código." />
      <QuorviTextField id="kit-off" label="Sucursal" defaultValue="Centro" disabled />
      <QuorviTextArea id="kit-details" label="Detalles" rows={2} defaultValue="Tostado medio, molido para prensa." />
      <Labelled text="Nota larga">
        <QuorviBufferedTextarea rows={2} value={note} onChange={({ target }) => setNote(target.value)} />
      </Labelled>
      <output aria-label="Nota guardada" className="text-muted text-small">
        {note}
      </output>
    </Section>
  );
}

export function NumbersAndDates() {
  // Starts as a number, but an edit stores the field's text, hence both types. The same goes for
  // the weight, which starts empty to show its placeholder.
  const [price, setPrice] = useState<string | number>(1_250_000);
  const [weight, setWeight] = useState<string | number>("");
  // The tip stays a number and the units stay text, since each setter is handed directly to its
  // control and must accept what that control reports.
  const [tip, setTip] = useState(7.5);
  const [units, setUnits] = useState("3");
  // Dates are text in the order year, month, day, as are the limits of the field "Vence".
  const [day, setDay] = useState("2026-12-24");
  // Only the first date is tied to state. "Vence" starts empty with a range that crosses the new
  // year, and "Cerrada" is disabled. The output begins as "1250000 |  | 2026-12-24", with nothing
  // between the bars while the weight is empty; the tip and the units aren't part of it.
  return (
    <Section title="Números y fechas">
      <Labelled text="Precio">
        <QuorviNumberInput value={price} onChange={({ target }) => setPrice(target.value)} />
      </Labelled>
      <Labelled text="Peso">
        <QuorviNumberInput
          allowDecimal
          value={weight}
          onChange={({ target }) => setWeight(target.value)}
          placeholder="0,375"
        />
      </Labelled>
      <BoundedNumberField label="Propina (%)" min={0} max={10} decimals={1} value={tip} onChange={setTip} />
      <UnitStepper name="café" value={units} onChange={setUnits} />
      <Labelled text="Entrega">
        <QuorviDateField value={day} onChange={setDay} modalTitle="Entrega" />
      </Labelled>
      <Labelled text="Vence">
        <QuorviDateField value="" modalTitle="Vence" min="2026-12-10" max="2027-01-20" />
      </Labelled>
      <Labelled text="Cerrada">
        <QuorviDateField value="2026-12-24" modalTitle="Cerrada" disabled />
      </Labelled>
      <QuorviDateTimeField id="kit-time" label="Recordatorio" defaultValue="2026-12-24T10:30" />
      <output aria-label="Valores" className="text-muted text-small tabular-nums">
        {`${price} | ${weight} | ${day}`}
      </output>
    </Section>
  );
}

/**
 * Plain strings, while the products below are objects with a value and a label: the select is
 * tried with both forms.
 */
const PAYMENTS = ["Efectivo", "Transferencia", "Tarjeta"];
/**
 * Enough options to need scrolling. The names repeat every five while the number goes on: index 0
 * is "Café 1" and index 5 is "Café 6". Index 3, "Chocolate 4", is the only one disabled.
 */
const PRODUCTS = Array.from({ length: 60 }, (_, index) => ({
  value: `p${index + 1}`,
  label: `${["Café", "Té", "Pan", "Chocolate", "Arepa"][index % 5]} ${index + 1}`,
  disabled: index === 3,
}));

/**
 * One plain option, one with a count and one disabled, to compare them within a single control.
 */
const DELIVERIES = [
  { value: "pickup", label: "Recoge" },
  { value: "shipping", label: "Envío", count: 3 },
  { value: "table", label: "Mesa", disabled: true },
];

export function Choices() {
  const [payment, setPayment] = useState("Efectivo");
  // Matches no product, so the select starts without a choice.
  const [product, setProduct] = useState("");
  const [size, setSize] = useState("m");
  const [delivery, setDelivery] = useState("pickup");
  // Shared by the switch and the checkbox, so changing either one moves both.
  const [isOn, setIsOn] = useState(true);
  // The select "Vacía" has no options, to show what opening an empty list looks like. Most badges
  // take their look from a `state`; the last two show one with its own tone and icon, and one with
  // only a label.
  return (
    <Section title="Elegir">
      <Labelled text="Pago">
        <QuorviSelect value={payment} options={PAYMENTS} onChange={setPayment} modalTitle="Pago" />
      </Labelled>
      <Labelled text="Producto">
        <QuorviSelect value={product} options={PRODUCTS} onChange={setProduct} modalTitle="Producto" />
      </Labelled>
      <Labelled text="Talla">
        <QuorviNativeSelect aria-label="Talla" value={size} onChange={({ target }) => setSize(target.value)}>
          <option value="s">Pequeña</option>
          <option value="m">Mediana</option>
        </QuorviNativeSelect>
      </Labelled>
      <Labelled text="Vacía">
        <QuorviSelect options={[]} modalTitle="Vacía" />
      </Labelled>
      <QuorviSegmentedControl label="Entrega" value={delivery} onChange={setDelivery} options={DELIVERIES} />
      <QuorviSwitch
        label="Mostrar en el catálogo"
        description="Los compradores lo ven enseguida."
        checked={isOn}
        onChange={({ target }) => setIsOn(target.checked)}
      />
      <QuorviSwitch label="Sin permiso" disabled />
      <QuorviCheckbox label="No volver a mostrar" checked={isOn} onChange={({ target }) => setIsOn(target.checked)} />
      <div className="flex flex-wrap gap-2">
        <QuorviStatusBadge state="pending" label="Pendiente" />
        <QuorviStatusBadge state="shipped" label="Enviado" />
        <QuorviStatusBadge state="delivered" label="Entregado" />
        <QuorviStatusBadge state="canceled" label="Anulado" />
        <QuorviStatusBadge state="manual_review" label="Revisión manual" />
        <QuorviStatusBadge state="draft" label="Borrador" />
        <QuorviStatusBadge tone="success" icon={Package} label="En consumo" />
        <QuorviStatusBadge label="3 productos" />
      </div>
    </Section>
  );
}
