// Gives the widgets' touch handlers the moves of a mouse. Loaded only where there is no touch screen.
import '@vant/touch-emulator'
