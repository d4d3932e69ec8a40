import type { Fields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { getOrderCustomerName } from "../../sales/records/orderCustomer";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { CopyableOrderNumber, CopyableText } from "../../ui/feedback/CopyableText";
import type { ShowNotification } from "../../ui/feedback/notification";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { buildFormAnswersText, getOrderFormContactRows } from "../formOrders";

interface FormAnswersProps {
  record: Fields;
  /** Both take the answers as a text. */
  onCopy: (text: string) => void;
  onShare: (text: string) => void;
  showNotification: ShowNotification;
}

interface OrderFormAnswersModalProps extends Omit<FormAnswersProps, "record"> {
  /** Null while the window is closed. */
  record: Fields | null;
  isOpen: boolean;
  onClose: () => void;
}

/** What a buyer answered to the store's form. It opens above an order's detail and its menu. */
export function OrderFormAnswersModal({ record, isOpen, onClose, ...actions }: OrderFormAnswersModalProps) {
  return (
    <QuorviModal
      isOpen={isOpen && record !== null}
      onClose={onClose}
      title="Respuesta del formulario"
      maxWidth="sm:max-w-2xl"
      zIndex="z-600"
      mobileFull
      backLayerId="orders:form-answers"
    >
      {record && <FormAnswers record={record} {...actions} />}
    </QuorviModal>
  );
}

function FormAnswers({ record, onCopy, onShare, showNotification }: FormAnswersProps) {
  const rows = getOrderFormContactRows(record);
  return (
    <div className="flex min-h-full flex-col gap-4">
      <Origin record={record} showNotification={showNotification} />
      {rows.length === 0 && <p className="text-muted">Esta orden no tiene respuestas de formulario guardadas.</p>}
      <dl className="grid gap-x-6 sm:grid-cols-2">
        {rows.map(({ id, label, value }) => (
          <div key={id} className="min-w-0 border-line border-t py-3">
            <dt className="text-muted text-small">{label}</dt>
            <CopyableText
              as="dd"
              value={value}
              label={label}
              emptyText="Sin respuesta"
              showNotification={showNotification}
              className={value ? "" : "text-muted"}
              textClassName="whitespace-pre-line wrap-anywhere"
            />
          </div>
        ))}
      </dl>
      <ModalActions className="mt-auto">
        <QuorviSecondaryButton onClick={() => onCopy(buildFormAnswersText(record))}>
          Copiar respuesta
        </QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={() => onShare(buildFormAnswersText(record))}>Compartir</QuorviPrimaryButton>
      </ModalActions>
    </div>
  );
}

function Origin({ record, showNotification }: Pick<FormAnswersProps, "record" | "showNotification">) {
  const number = firstText(record.orderNumber, record.publicFormId, record.id);
  return (
    <section>
      <h3 className="text-muted text-small">Origen</h3>
      <CopyableText
        as="p"
        value={getOrderCustomerName(record)}
        label="Nombre"
        emptyText="Cliente"
        showNotification={showNotification}
        className="font-semibold text-input wrap-anywhere"
      />
      <CopyableOrderNumber
        as="p"
        value={number}
        showNotification={showNotification}
        className="text-muted tabular-nums wrap-anywhere"
      >
        {number ? undefined : "Formulario"}
      </CopyableOrderNumber>
    </section>
  );
}
