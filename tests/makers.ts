const describeMaker = (matter: string) => ({ name: "Sofía Rincón", email: `maker-${matter}@quorvi.test` });

/** Accounts of Quorvi's own staff, who can open the back office. Each test uses its own. */
export const makers = {
  accounts: describeMaker("accounts"),
  review: describeMaker("review"),
  inbox: describeMaker("inbox"),
  trash: describeMaker("trash"),
  office: describeMaker("office"),
};
