/** Passing troubles among the statuses that otherwise blame the request. */
const passingStatuses = [408, 425, 429];

/** The server has answered for good: it has no such thing, or does not give it. The same request has no better chance. */
export const isFinalStatus = (status: number): boolean =>
  status === 204 || (status >= 400 && status < 500 && !passingStatuses.includes(status));
