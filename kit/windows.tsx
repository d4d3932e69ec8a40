/*
 * Opens the application's dialogs from a row of buttons: a modal in four shapes, confirmation
 * questions and the dialog for a temporary code. The modal and the code live in the component's
 * state, while the question lives in a small store outside it. A button writes a request into that
 * store, Question draws it, and the request's callbacks write the outcome back into the component.
 * Saving the product form just closes its window.
 */
import { type FormEvent, useState } from "react";
import { createStore, useStore } from "zustand";
import { CheckedForm } from "../src/ui/controls/CheckedForm";
import { LabelledField } from "../src/ui/controls/LabelledField";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviDateField } from "../src/ui/controls/QuorviDateField";
import { QuorviTextField } from "../src/ui/controls/QuorviFields";
import { QuorviSelect } from "../src/ui/controls/QuorviSelect";
import { type ConfirmRequest, GlobalConfirmDialog } from "../src/ui/feedback/GlobalConfirmDialog";
import { ModalActions } from "../src/ui/modal/ModalActions";
import { QuorviModal, type QuorviModalProps } from "../src/ui/modal/QuorviModal";
import { TwoStepVerificationDialog } from "../src/ui/TwoStepVerificationDialog";
import { Labelled } from "./Labelled";
import { Section } from "./Section";

/**
 * The name is both button label and React key. The props are spread last onto the modal, so they
 * can replace its defaults, even the title.
 */
const SHAPES: { name: string; props: Partial<QuorviModalProps> }[] = [
  { name: "Formulario", props: {} },
  { name: "Toda la altura", props: { mobileFull: true } },
  { name: "Pantalla completa", props: { fullscreen: true } },
  { name: "Sin encabezado", props: { hideHeader: true, entryAnimation: "center-expand" } },
];

export function Windows() {
  // Holds the chosen shape itself; undefined means closed. Closing unmounts the modal, so the
  // product form starts empty the next time.
  const [open, setOpen] = useState<(typeof SHAPES)[number]>();
  const [outcome, setOutcome] = useState("");
  // Undefined means closed, while an empty text means open with nothing typed yet. A check for
  // truthiness would therefore keep the dialog from opening.
  const [code, setCode] = useState<string>();

  // Returns a click handler instead of asking at once. The store is declared further down, which
  // works because it is first read when a button is pressed, after the whole module has run.
  const ask = (request: Partial<ConfirmRequest>) => () =>
    questions.setState({
      asked: {
        title: "¿Eliminar el producto?",
        msg: "Sus ventas se conservan.",
        confirmText: "Eliminar",
        // The request is spread after these defaults, so it can replace any of them. A request
        // without an action of its own ends in "eliminado" when confirmed.
        action: () => setOutcome("eliminado"),
        cancelAction: () => setOutcome("conservado"),
        ...request,
      },
    });
  // Confirming the first question writes no outcome but puts the second one into the same store.
  // That one has the default callbacks, so its answer decides between "eliminado" and
  // "conservado".
  const askTwice = ask({
    keepOpenWhileRunning: true,
    // The last pair of brackets matters: ask only returns a handler, which has to be called for
    // the second question to appear.
    action: () => ask({ title: "¿También sus fotos?" })(),
  });
  // Without preventDefault the browser would send the form and load the page again. Submitting
  // closes the dialog whatever was typed.
  const submitCode = (event: FormEvent) => {
    event.preventDefault();
    setCode(undefined);
  };

  // The code 000000 shows the error as soon as it is typed, since the text is derived from the
  // code in each drawing and not from a submission.
  return (
    <Section title="Ventanas">
      <div className="grid grid-cols-2 gap-2">
        {SHAPES.map((shape) => (
          <QuorviSecondaryButton key={shape.name} onClick={() => setOpen(shape)}>
            {shape.name}
          </QuorviSecondaryButton>
        ))}
        <QuorviSecondaryButton onClick={ask({})}>Pregunta</QuorviSecondaryButton>
        <QuorviSecondaryButton onClick={ask({ waitSeconds: 3, danger: false })}>Con espera</QuorviSecondaryButton>
        <QuorviSecondaryButton onClick={askTwice}>Dos preguntas</QuorviSecondaryButton>
        <QuorviSecondaryButton onClick={() => setCode("")}>Código temporal</QuorviSecondaryButton>
      </div>
      <output aria-label="Respuesta" className="text-muted text-small">
        {outcome}
      </output>
      {open && (
        <QuorviModal isOpen onClose={() => setOpen(undefined)} title="Nuevo producto" {...open.props}>
          <ProductForm onDone={() => setOpen(undefined)} />
        </QuorviModal>
      )}
      <Question />
      <TwoStepVerificationDialog
        isOpen={code !== undefined}
        code={code}
        error={code === "000000" ? "El código no es válido o ya venció." : ""}
        onCodeChange={setCode}
        onSubmit={submitCode}
        onClose={() => setCode(undefined)}
      />
    </Section>
  );
}

/** Kept in a store, as in the application: a question draws only its own window. */
const questions = createStore<{ asked: ConfirmRequest | null }>(() => ({ asked: null }));

/**
 * The dialog may hand over a new request, null to close, or a function of the current request, as
 * with a React state setter. The function is called inside setState, so it gets the latest
 * request.
 */
function Question() {
  const asked = useStore(questions, (state) => state.asked);
  return (
    <GlobalConfirmDialog
      confirmDialog={asked}
      setConfirmDialog={(next) =>
        questions.setState((state) => ({ asked: typeof next === "function" ? next(state.asked) : next }))
      }
      notification={null}
      setNotification={() => {}}
    />
  );
}

const CATEGORIES = ["Bebidas", "Panadería", "Aseo", "Papelería", "Ferretería"];

/**
 * Cancelling and a submission that CheckedForm lets through both end in onDone, and no values are
 * passed along.
 */
function ProductForm({ onDone }: { onDone: () => void }) {
  // State is kept for the two pickers alone. The text fields get no value from here, so what is
  // typed in them is gone once the window closes.
  const [category, setCategory] = useState("");
  const [expiry, setExpiry] = useState("");
  return (
    <CheckedForm className="flex flex-col gap-4" onSubmit={onDone}>
      <QuorviTextField id="kit-product" label="Nombre del producto" required />
      <LabelledField label="Categoría">
        <QuorviSelect required value={category} options={CATEGORIES} onChange={setCategory} modalTitle="Categoría" />
      </LabelledField>
      <Labelled text="Vencimiento">
        <QuorviDateField value={expiry} onChange={setExpiry} modalTitle="Vencimiento" />
      </Labelled>
      {["Costo", "Precio", "Marca", "Proveedor", "Ubicación", "Referencia"].map((label) => (
        <QuorviTextField key={label} label={label} />
      ))}
      <ModalActions>
        <QuorviSecondaryButton onClick={onDone}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton type="submit">Guardar</QuorviPrimaryButton>
      </ModalActions>
    </CheckedForm>
  );
}
