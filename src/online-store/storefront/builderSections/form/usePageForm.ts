import { useEffect, useState } from "react";
import {
  type CustomerFormValue,
  type CustomerFormValues,
  cleanCustomerFormValue,
  describeCustomerForm,
  emptyCustomerFormValues,
} from "../../../../catalog/customerForm/customerFormValues";
import {
  type CustomerFormSubmission,
  describeSubmissionFailure,
} from "../../../../catalog/customerForm/submitCustomerForm";
import { buyersClient } from "../../../../core/backend/buyersClient";
import { drawSecret } from "../../../../core/rules/codes";
import type { PremiumFormField } from "../../../../store-design/sectionSettings/formFields";
import { describeAskedForm } from "../../../../store-design/sectionSettings/formQuestions";

interface Draft {
  values: CustomerFormValues;
  /** Stays the same for all attempts to send the form, so that it arrives only once. */
  accessToken: string;
}

const beginDraft = (): Draft => ({ values: emptyCustomerFormValues, accessToken: drawSecret() });

/** Kept outside the component, since visitors look at other pages before they send what they began to write. */
const drafts = new Map<string, Draft>();

interface PageForm {
  catalogId: string;
  sectionId: string;
  formFields: readonly PremiumFormField[];
}

/** Handles a form on one of the store's pages. The store receives it together with its buyers' other forms. */
export function usePageForm({ catalogId, sectionId, formFields }: PageForm) {
  const key = `${catalogId}/${sectionId}`;
  const [draft, setDraft] = useState(() => drafts.get(key) ?? beginDraft());
  const [state, setState] = useState<"open" | "sending" | "sent">("open");
  const [fault, setFault] = useState("");
  useEffect(() => {
    drafts.set(key, draft);
  }, [key, draft]);
  const send = async () => {
    if (state !== "open") return;
    setState("sending");
    setFault("");
    const { values, accessToken } = draft;
    const form = describeCustomerForm(describeAskedForm(formFields), values);
    const submission = { catalogId, sectionId, previousFormId: "", accessToken, createInboxEntry: true, form };
    try {
      await buyersClient.submitCustomerForm(submission satisfies CustomerFormSubmission);
      setDraft(beginDraft());
      setState("sent");
    } catch (error) {
      setFault(describeSubmissionFailure(error));
      setState("open");
    }
  };
  const change = (answerId: string, value: CustomerFormValue) =>
    setDraft(({ values, accessToken }) => ({
      values: { ...values, [answerId]: cleanCustomerFormValue(answerId, value) },
      accessToken,
    }));
  return { values: draft.values, state, fault, change, send, writeAnother: () => setState("open") };
}
