using Taloran;
using Taloran.Server;

// Each program is entered through a method of its own, so that a server never loads what draws and plays sounds.
return args is ["server"] ? ServerProgram.Run() : GameProgram.Run();
