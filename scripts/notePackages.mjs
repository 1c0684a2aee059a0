// Runs after `npm ci` and `npm install`.
import { notePackages } from './prepare.mjs'

notePackages()
