/*
 * Draws a form from the owner's questions and shows how far its sending has come. usePageForm
 * holds the answers and the state: each field reports its value through change under the
 * question's answerId, and submitting calls send. While the state is "sending" the button shows it
 * as loading, and a fault appears just above the button. Once the state is "sent", a notice takes
 * the form's place, and its button calls writeAnother.
 */
import { CircleCheck } from "lucide-react";
import { use } from "react";
import { CustomerFormFieldInput, describeLabel } from "../../../../catalog/customerForm/CustomerFormFields";
import type { CustomerFormValue } from "../../../../catalog/customerForm/customerFormValues";
import { toText } from "../../../../core/rules/text";
import { type FormQuestion, listFormQuestions } from "../../../../store-design/sectionSettings/formQuestions";
import type { PremiumSectionSettings } from "../../../../store-design/sectionSettings/sectionSettings";
import { CheckedForm } from "../../../../ui/controls/CheckedForm";
import { FieldTextarea } from "../../../../ui/controls/FieldFrame";
import { FIELD_STYLE } from "../../../../ui/controls/fieldStyle";
import { QuorviPrimaryButton } from "../../../../ui/controls/QuorviButtons";
import { FloatingFrame } from "../../../../ui/controls/QuorviFloatingField";
import { ConsentBox } from "../../ConsentBox";
import { describeButton } from "../../sections/grounds";
import type { SectionSurroundings } from "../../storefrontProps";
import { StoreLook } from "../../storeLook";
import { usePageForm } from "./usePageForm";

interface PageFormProps {
  sectionId: string;
  settings: PremiumSectionSettings<"newsletter">;
  store: SectionSurroundings;
}

/** Shows the owner's questions on this page. The form is sent once, and what was typed stays until then. */
export function PageForm({ sectionId, settings: { formFields, buttonLabel }, store }: PageFormProps) {
  const { catalogId, restaurantMode } = store;
  const theme = use(StoreLook);
  // A question without an entry in values is passed an empty string below, so its field has a
  // defined value from the first render.
  const { values, state, fault, change, send, writeAnother } = usePageForm({ catalogId, sectionId, formFields });
  // Has to stay below the hooks: usePageForm must run on every render, also while the notice is
  // shown.
  if (state === "sent") return <SentNotice onClose={writeAnother} />;
  return (
    <CheckedForm onSubmit={send} className="grid gap-3 sm:grid-cols-2">
      {listFormQuestions(formFields).map((question) => (
        <div key={question.answerId} className={isShort(question) ? "min-w-0" : "min-w-0 sm:col-span-2"}>
          <QuestionField
            question={question}
            value={values[question.answerId] ?? ""}
            onChange={(value) => change(question.answerId, value)}
          />
        </div>
      ))}
      <ConsentBox className="sm:col-span-2">
        {restaurantMode
          ? "Acepto compartir estos datos con el restaurante para que me responda."
          : "Acepto compartir estos datos con la tienda para que me responda."}
      </ConsentBox>
      {fault && (
        <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad sm:col-span-2">
          {fault}
        </p>
      )}
      <QuorviPrimaryButton
        type="submit"
        loading={state === "sending"}
        className="min-h-12 text-input sm:col-span-2"
        style={describeButton(theme, { isMain: true, ground: "#ffffff" }).style}
      >
        {buttonLabel || "Enviar datos"}
      </QuorviPrimaryButton>
    </CheckedForm>
  );
}

/** Short fields stand side by side in pairs. */
const isShort = ({ type }: FormQuestion) => type === "text" || type === "phone" || type === "email";

/** The greatest length of an answer that the store keeps. */
const LONGEST_ANSWER = 500;

interface QuestionFieldProps {
  question: FormQuestion;
  value: CustomerFormValue;
  onChange: (value: CustomerFormValue) => void;
}

/**
 * Picks the control for one question. Only "message" is drawn here; the other types go to the
 * field of the customer form. Either way, onChange receives the value itself and not an event.
 */
function QuestionField({ question, value, onChange }: QuestionFieldProps) {
  // The new names id and state are those that describeLabel and the customer form's field take.
  const { answerId: id, label, type, visibility: state, options, required } = question;
  if (type === "message") {
    // One name serves as floating label, accessible name and placeholder. The placeholder can't be
    // dropped: a class adds room at the top while no placeholder is showing, and without one it
    // would apply to an empty field, too.
    const name = describeLabel({ label, state });
    return (
      <FloatingFrame label={name}>
        <FieldTextarea
          rows={4}
          required={required}
          maxLength={LONGEST_ANSWER}
          aria-label={name}
          placeholder={name}
          value={toText(value)}
          onChange={({ target }) => onChange(target.value)}
          className={`peer ${FIELD_STYLE} py-3.5 not-placeholder-shown:pt-6`}
        />
      </FloatingFrame>
    );
  }
  // Translates the types that the customer form's field is given under another name: "phone"
  // becomes "number" and "email" becomes "text". The rest, such as "text", pass unchanged.
  const kind = type === "phone" ? "number" : type === "email" ? "text" : type;
  return (
    <CustomerFormFieldInput
      field={{ id, label, type: kind, state, options, locked: true }}
      value={value}
      onChange={onChange}
    />
  );
}

/**
 * The status role lets screen readers announce the notice without interrupting, whereas the form's
 * fault has the alert role, which is announced at once.
 */
function SentNotice({ onClose }: { onClose: () => void }) {
  return (
    <div role="status" className="flex flex-col items-center gap-2 py-6 text-center">
      <CircleCheck size={40} strokeWidth={1.7} aria-hidden className="text-good" />
      <p className="font-semibold text-title">Recibimos tus datos</p>
      <p className="text-muted">Te respondemos lo antes posible.</p>
      <button type="button" onClick={onClose} className="min-h-11 px-3 underline underline-offset-4">
        Enviar otro mensaje
      </button>
    </div>
  );
}
