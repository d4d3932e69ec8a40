import type { ReactNode } from "react";
import type { Fields } from "../../core/rules/cloudValues";
import { buildWhatsAppChatLink } from "../../core/rules/whatsApp";
import type { CustomerRecord } from "../../customers/customerRecord";
import { getOrderCustomerName } from "../../sales/records/orderCustomer";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { BottomNotice } from "../../ui/feedback/BottomNotices";
import { WhatsAppLogoIcon } from "../../ui/feedback/WhatsAppLogoIcon";

/** Whom a picture is for. */
export interface PictureRecipient {
  order: Fields;
  customers: readonly CustomerRecord[];
}

interface PictureShareNoticeProps extends PictureRecipient {
  title: string;
  /** The label of the button that opens the customer's chat: in full for screen readers, and in short. */
  sendLabels: readonly [string, string];
  onSend: () => unknown;
  onClose: () => void;
  /** Further buttons. */
  children?: ReactNode;
}

/** A picture is ready for a customer: one press leads to their chat. */
export function PictureShareNotice(props: PictureShareNoticeProps) {
  const { order, customers, title, sendLabels, onSend, onClose, children } = props;
  const chatLink = buildWhatsAppChatLink(order, customers);
  const [label, hint] = sendLabels;
  return (
    <BottomNotice
      title={title}
      details={`Lista para enviar a ${getOrderCustomerName(order) || "cliente"}.`}
      onClose={onClose}
      className={`quorvi-overlay-banner ${children ? "flex-wrap sm:flex-nowrap" : ""}`}
    >
      {/* On a phone two buttons have a row of their own, below the text. */}
      <div
        className={`flex gap-2 ${children ? "order-last basis-full pr-3 pb-1 sm:order-none sm:basis-auto sm:p-0" : ""}`}
      >
        {children}
        {chatLink && (
          <QuorviPrimaryButton icon={WhatsAppLogoIcon} aria-label={label} title={hint} onClick={onSend}>
            Enviar
          </QuorviPrimaryButton>
        )}
      </div>
    </BottomNotice>
  );
}
