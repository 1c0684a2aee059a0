/** The longest request, and the largest file in one. */
export const mostMegabytes = { body: 30, file: 20 }
