import { memoryPhone } from './memoryPhone'

// The code under test connects to this phone when it first imports the shell's client.
Object.assign(globalThis, { phone: memoryPhone })
