const describeMaker = (matter: string) => ({ name: "Sofía Rincón", email: `maker-${matter}@quorvi.test` });

/** Quorvi's own people, who open the back office: each test takes one of its own. */
export const makers = {
  accounts: describeMaker("accounts"),
  review: describeMaker("review"),
  inbox: describeMaker("inbox"),
  trash: describeMaker("trash"),
  office: describeMaker("office"),
};
