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
  /** Makes one form of all tries to send it. */
  accessToken: string;
}

const beginDraft = (): Draft => ({ values: emptyCustomerFormValues, accessToken: drawSecret() });

/** Visitors go on through the store before they send what they began to write. */
const drafts = new Map<string, Draft>();

interface PageForm {
  catalogId: string;
  sectionId: string;
  formFields: readonly PremiumFormField[];
}

/** A form on a page of the store: the store reads it beside the others that its buyers send. */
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
