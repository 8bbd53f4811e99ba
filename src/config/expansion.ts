/** Switches of whole features. A build with VITE_OBJECT_STORAGE=off sends files to the server's own file actions. */
export const Expansion = {
  AliOSS: { open: import.meta.env.VITE_OBJECT_STORAGE !== 'off' },
}
