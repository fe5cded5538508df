/** The accounts to look around with. */
export const DEMO_ACCOUNTS = {
  teacher: { username: 'marta', password: 'marta-teaches' },
  learner: { username: 'lena', password: 'lena-learns' },
};
